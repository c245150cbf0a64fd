#include "Runs.h"

#include <filesystem>

#include "app/PlayerStart.h"
#include "base/content/AddressableService.h"
#include "base/save/SaveLoadManager.h"
#include "base/scenes/SceneTransitionManager.h"
#include "ecs/Contexts.h"
#include "engine/App.h"
#include "engine/content/Assets.h"
#include "engine/core/Error.h"
#include "engine/data/Files.h"
#include "player/progress/StageProgressData.h"
#include "run/waves/Waves.h"

using namespace engine;

void Runs::AwaitScene() {
  for (int i = 0; i < 300 && *SceneTransitionManager::Loading; i++) App::Step(1.0 / 60, false);
  if (*SceneTransitionManager::Loading) throw Error("the next scene doesn't come");
}

void Runs::Play() {
  SceneTransitionManager::LoadNewScene(SceneEnum::Game);
  AwaitScene();
}

void Runs::Prepare() {
  const auto folder = std::filesystem::temp_directory_path() / "game-benchmarks";
  std::filesystem::remove_all(folder);
  Files::SetPersistentFolder(folder.string());
  Contexts::sharedInstance().Reset();
  Assets::Load<AddressableServiceInstaller>("settings/content")->InstallBindings();
  PlayerStart::Begin();
}

void Runs::Begin(int stage) {
  Prepare();
  auto& progress = Saved<StageProgressData>();
  if (stage > 0) progress.UnlockAllStages();
  progress.TryChangeCurrentStage(stage);
  Play();
}

void Runs::BeginAlone(int stage) {
  Waves::areHeld = true;
  Begin(stage);
}
