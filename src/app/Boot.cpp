#include "app/Boot.h"

#include "app/BackgroundDownloads.h"
#include "app/LoadingScreen.h"
#include "app/PlayerStart.h"
#include "app/framework/OrvellFrameworkHandler.h"
#include "base/content/IAddressableService.h"
#include "base/save/SaveLoadManager.h"
#include "base/scenes/SceneTransitionManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/sounds/SfxManager.h"
#include "base/texts/LanguageManager.h"
#include "engine/core/Log.h"
#include "engine/core/Services.h"
#include "engine/data/Preferences.h"
#include "engine/device/Device.h"

using namespace engine;
using orvell::OrvellFramework;
using orvell::OrvellFrameworkHandler;

COMPONENT(Boot);

namespace {

using enum RetryPopup::Answer;

struct Fault {
  const char* key;
  RetryPopup::Answer other = TryAgain;  // what the popup's second button does, if it has one
};

Fault Describe(const std::exception& e) {
  if (dynamic_cast<const GameIsOpen*>(&e)) return {"ui_start_gameIsOpen"};
  if (dynamic_cast<const UnusableSave*>(&e)) return {"ui_start_unusableSave", BeginAnew};
  return {"ui_start_failed"};
}

// One frame late, when whoever makes sounds is there.
Task<> PlaySplashSound() {
  co_await WaitFrames(1);
  SfxManager::PlayMusic(MusicType::SPLASH, OnWhen::DEFAULT);
}

}  // namespace

void Boot::Awake() {
  LanguageManager::SetLanguageInitial();
  LoadingScreen::Get().ShowVersion();
}

Task<> Boot::Begin() {
  PlaySplashSound();
  for (std::optional<Fault> fault{std::in_place}; fault;) {
    fault.reset();
    try {
      if (!co_await LoadFirstScene()) co_return;
    } catch (const std::exception& e) {
      Log::Error("the game can't begin: {}", e.what());
      Device::CopyText(e.what());  // so that the player can paste it when asking for help
      fault = Describe(e);
    }
    if (fault) co_await Tell(fault->key, fault->other);
    BackgroundDownloads::Begin();
  }
}

Task<> Boot::Tell(std::string fault, RetryPopup::Answer other) {
  const auto answer = co_await LoadingScreen::Get().somethingWentWrongPopup->Ask(fault, other);
  if (!OrvellFramework::IsReady()) Preferences::ReadAgain();  // another running game may have changed them meanwhile
  if (answer == BeginAnew) SaveLoadManager::PutSaveAside();
}

Task<bool> Boot::LoadFirstScene() {
  SceneTransitionManager::Loading = true;
  SaveLoadManager::TakeFolder();
  OrvellFrameworkHandler& framework = OrvellFrameworkHandler::Get();
  framework.OnLoadingProgress.RemoveAll(this);
  framework.OnLoadingProgress.Add(this, &Boot::ShowProgress);
  co_await WaitUntil([&framework] { return framework.IsInitialized(); });
  const auto* content = Services::Find<IAddressableService>();
  co_await WaitUntil(
      [content, end = Time::UnscaledNow() + 10] { return content->IsCatalogReady() || Time::UnscaledNow() >= end; });
  SaveLoadManager::SetTutorialComplete(Preferences::GetInt(SavePrefix::tutorialCompleted) == 1);
  OrvellFramework::CancelAllNotifications();  // they were to bring the player back, who is here
  if (!OrvellFrameworkHandler::IsVersionUpToDate()) {
    LoadingScreen::Get().ShowForcedUpdate();
    co_return false;
  }
  co_await PlayerStart::LoadRecords();
  // A new player learns to play before the menu shows him everything.
  SceneTransitionManager::LoadNewScene(SaveLoadManager::IsTutorialActive() ? SceneEnum::Game : SceneEnum::UI);
  co_return true;
}

void Boot::ShowProgress(float percentage) { SceneTransitionManager::UpdateProgress(percentage, 0, 0.4f); }
