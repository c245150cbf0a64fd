#include "app/SceneTransition.h"

#include "audio/game/AudioEvents.h"
#include "base/content/CustomResourceManager.h"
#include "base/save/SaveLoadManager.h"
#include "base/sounds/SfxManager.h"
#include "base/texts/LanguageManager.h"
#include "engine/content/SceneLoading.h"
#include "engine/content/Template.h"
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/core/Tweens.h"
#include "player/config/GameSettings.h"
#include "player/progress/ConvertedPlayerData.h"
#include "run/flow/BootstrapSystem.h"
#include "run/flow/GameController.h"
#include "run/flow/GameStateSaveData.h"
#include "run/screens/InGameUIManager.h"

using engine::AssetRef;
using engine::Task;

COMPONENT(SceneTransition);

namespace {

engine::Static<engine::Ref<SceneTransition>> shared;

AssetRef SceneOf(SceneEnum target) {
  const GameSettings& refs = SaveLoadManager::Refs();
  return target == SceneEnum::Game ? refs.gameScene : target == SceneEnum::UI ? refs.uiScene : AssetRef();
}

// Nobody goes on with a tutorial or a daily run.
void DropSnapshot() {
  GameStateSaveData& save = Saved<GameStateSaveData>();
  if (!save.IsDailyMode() && !SaveLoadManager::IsTutorialActive()) return;
  const DailyModeType mode = save.dailyModeType;
  save.Abort();
  Saved<GameStateSaveData>().dailyModeType = mode;
}

// What the old scene has asked for, and what moves in it, ends here.
void LeaveScene() {
  BootstrapSystem::ready = false;
  engine::Tweens::KillAll();
  SaveLoadManager::playerData()->SetDirty();
  DropSnapshot();
  CustomResourceManager::UnloadAll();
  SaveLoadManager::SaveAllDirty();
}

}  // namespace

void SceneTransitionManager::LoadNewScene(SceneEnum target) {
  if (*Loading || !SceneOf(target).IsValid()) return;
  Loading = true;
  SceneTransition::Get().Change(target);
}

SceneTransition& SceneTransition::Get() {
  if (!*shared) {
    engine::SceneObject* object = engine::Assets::Load<engine::Template>("screens/transition")->Copy();
    engine::Scene::KeepAlways(object);
    shared = object->Need<SceneTransition>();
  }
  return **shared;
}

// Music and mixer know where the player is.
void SceneTransition::TellReady(SceneEnum scene) {
  (scene == SceneEnum::Game ? AudioEvents::OnCoreStart : AudioEvents::OnMetaStart)->RaiseSafely("SceneTransition");
  SfxManager::OnTransitionHappened->RaiseSafely("SceneTransition", scene);
}

Task<> SceneTransition::Change(SceneEnum target) {
  CustomResourceManager::Dispose();
  SfxManager::OnTransitionStarted->RaiseSafely("SceneTransition", target);
  co_await curtain->PlayToEnd("close");
  engine::Guarded("SceneTransition", &LeaveScene);
  if (!co_await Load(target)) {
    target = SceneEnum::UI;
    if (GameController* run = *GameController::instance) run->LoadMainMenu();  // ends it; the way home is here
    co_await Load(target);
  }
  co_await curtain->PlayToEnd("open");
  SceneTransitionManager::SceneReady->RaiseSafely("SceneReady");
  if (target == SceneEnum::Game) {
    engine::Guarded("SceneTransition", [] { (*InGameUIManager::instance)->FinalizeStart(); });
  }
  SceneTransitionManager::Loading = false;
  TellReady(target);
}

// A run is set up by its own screens.
Task<bool> SceneTransition::Load(SceneEnum target) {
  const AssetRef scene = SceneOf(target);
  for (bool isLoaded = false;;) {
    try {
      if (!isLoaded) co_await engine::LoadScene(scene).End();
      isLoaded = true;
      if (InGameUIManager* run = *InGameUIManager::instance) co_await run->StartGame(nullptr);
      co_return true;
    } catch (const std::exception& e) {
      engine::Log::Error("{} can't begin: {}", scene.Path(), e.what());
      message->SetText(LanguageManager::GetString(target == SceneEnum::Game ? "ui_run_failed" : "ui_start_failed"));
    }
    isAnswered = isGivenUp = false;
    home->SetActive(target == SceneEnum::Game);
    fault->Play("open");
    co_await engine::WaitUntil([this] { return isAnswered; });
    if (isGivenUp) co_return false;
  }
}

void SceneTransition::TryAgain() {
  fault->Play("close");
  isAnswered = true;
}

void SceneTransition::GoHome() {
  isGivenUp = true;
  TryAgain();
}
