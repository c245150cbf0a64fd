#include "Program.h"

#include <stdexcept>
#include <utility>

#include "app/PlayerStart.h"
#include "ecs/Contexts.h"
#include "engine/content/Assets.h"
#include "engine/content/SceneLoading.h"
#include "engine/core/Background.h"
#include "engine/core/Scene.h"
#include "engine/core/Services.h"
#include "engine/core/Static.h"
#include "engine/core/Task.h"
#include "engine/core/Tweens.h"
#include "engine/data/Files.h"
#include "engine/ui/Style.h"

using namespace engine;

namespace {

void Prepare(const std::string& folder) {
  Files::SetPersistentFolder(folder);
  Background::SetWaiting(true);  // so that the same seed makes the same happen
  Assets::SetFolder(GAME_FOLDER "/assets");
  Style::Use("kit/style");
  PlayerStart::MakeServices();
}

}  // namespace

void Program::Start(const std::string& folder) {
  Prepare(folder);
  PlayerStart::Begin();
  LoadSceneNow("scenes/UIScene");
}

void Program::Boot(const std::string& folder) {
  Prepare(folder);
  LoadSceneNow("scenes/Boot");
}

void Program::End() {
  Tweens::KillAll();
  Tasks::EndAll();
  Scene::UnloadAll();
  Services::DropAll();
  Background::Stop();
  Contexts::sharedInstance().Reset();
  StaticBase::ResetAll();
}

void Program::ExpectNoFaults(Log::Capture& log) {
  for (const Log::Line& each : std::exchange(log.lines, {})) {
    if (each.level != Log::Level::Log && each.level != Log::Level::Warning)
      throw std::runtime_error("in the log: " + each.text);
  }
}
