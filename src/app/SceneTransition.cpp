#include "app/SceneTransition.h"

#include "app/LoadingScreen.h"
#include "audio/game/GlobalAudioHandler.h"
#include "base/content/CustomResourceManager.h"
#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/sounds/SfxManager.h"
#include "engine/App.h"
#include "engine/content/SceneLoading.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Tweens.h"
#include "menu/shell/NavMenuController.h"
#include "player/config/GameSettings.h"
#include "player/config/StageData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "run/flow/GameController.h"
#include "run/screens/InGameUIManager.h"
#include "run/state/GameStateSaveData.h"

using engine::AssetRef;
using engine::Guarded;
using engine::Task;
using orvell::OrvellFramework;

COMPONENT(SceneTransition);

namespace {

constexpr const char* kSource = "scene change";
constexpr float kOfflineLimit = 15;  // seconds; with a network it may take as long as it wants
constexpr float kGoesWell = 60;      // a run that lasts so many seconds isn't one that crashes at once

AssetRef SceneOf(SceneEnum target) {
  const GameSettings& refs = SaveLoadManager::Refs();
  return target == SceneEnum::Game ? refs.gameScene : target == SceneEnum::UI ? refs.uiScene : AssetRef();
}

// Nobody goes on with a tutorial or a daily run. That it is to be a daily one stands in the record until it has ended.
// What the last run did in the moment of its end (it took a map) stands in the record of the next one: it goes, too.
void DropSnapshot(SceneEnum target) {
  GameStateSaveData& save = Saved<GameStateSaveData>();
  if (save.IsBegun() && !save.IsDailyMode() && !SaveLoadManager::IsTutorialActive()) return;
  const DailyModeType mode = save.dailyModeType;
  save.Abort();
  if (target == SceneEnum::Game) Saved<GameStateSaveData>().dailyModeType = mode;
}

// What the loading screen says in place of a tip.
std::string SentenceOnTheWay(SceneEnum target) {
  const GameStateSaveData& save = Saved<GameStateSaveData>();
  const bool isToStage = target == SceneEnum::Game && !save.IsDailyMode() && !SaveLoadManager::IsTutorialActive();
  return isToStage ? StageData::SentenceKey(save.StageOfRun()) : "";
}

}  // namespace

void SceneTransitionManager::LoadNewScene(SceneEnum targetScene) {
  Loading = true;
  if (SceneOf(targetScene).IsValid()) SceneTransition::Get().Begin(targetScene);
}

void SceneTransitionManager::UpdateProgress(float percentage, float begin, float end) {
  LoadingScreen::Get().progressBar->UpdateProgress(percentage, begin, end);
}

SceneTransition& SceneTransition::Get() { return *LoadingScreen::Get().Need<SceneTransition>(); }

void SceneTransition::Awake() {
  constexpr int kPlace = SaveLoadManager::SaveOrder - 1;
  engine::App::OnPause().At(kPlace).Add(this, [](bool isPaused) { isPaused ? LeaveProgram() : void(); });
  engine::App::OnQuit().At(kPlace).Add(this, &SceneTransition::LeaveProgram);
}

// Closing the program in mid-run doesn't count as a crash of that run.
void SceneTransition::LeaveProgram() {
  const GameController* run = *GameController::instance;
  if (run && run->IsSeen()) Saved<GameStateSaveData>().ForgetTries();
}

// After so much play the run no longer counts as one that crashes at each start.
Task<> SceneTransition::TrustRun() {
  if (Saved<GameStateSaveData>().tries == 0) co_return;
  GameStateContext& state = Contexts::sharedInstance().gameState;
  const float end = state.time().value + kGoesWell;
  co_await engine::WaitUntil([&state, end] { return state.time().value >= end; });
  Saved<GameStateSaveData>().ForgetTries();
  (*GameController::instance)->SaveSoon();
}

void SceneTransition::Begin(SceneEnum target) {
  trusting.Cancel();
  from = current;
  to = target;
  SceneTransitionManager::IsStart = from == SceneEnum::Main;
  change.Cancel();
  change = Change();
}

Task<> SceneTransition::Change() {
  LoadingScreen& screen = *Need<LoadingScreen>();
  if (from != SceneEnum::Main) {  // the program's start shows the loading screen itself
    CustomResourceManager::Dispose();
    co_await screen.Show(SentenceOnTheWay(to));
  }
  SfxManager::OnTransitionStarted->RaiseSafely(kSource, to);
  co_await Clear();
  screen.ToggleLoadingText(true);
  if (!co_await LoadTarget() || !co_await SetUpTarget()) co_return LeaveBrokenRun();
  co_await screen.Hide(to == SceneEnum::UI);
  engine::Log::Info("{} takes touches", SceneOf(to).Path());  // ./bench start waits for it
  co_await engine::WaitFrames(5);
  SceneTransitionManager::SceneReady->RaiseSafely("SceneReady");
  if (screen.Object().IsActive()) co_return;  // a listener has begun to load yet another scene
  Guarded(kSource, [this] { OnReady(); });
  SceneTransitionManager::Loading = false;
  screen.ToggleLoadingText(false);
  SfxManager::OnTransitionHappened->RaiseSafely(kSource, to);
}

// Goes through an empty scene, so that nothing uses the old scene's content when it is unloaded.
Task<> SceneTransition::Clear() {
  LeaveScene();
  const Task<> empty = engine::LoadScene(SaveLoadManager::Refs().emptyScene).End();
  co_await engine::WaitUntil([&empty] { return empty.IsDone(); });
  Guarded(kSource, &CustomResourceManager::UnloadAll);
  Guarded(kSource, &SaveLoadManager::SaveAllDirty);  // a save that fails now is tried again later
}

void SceneTransition::LeaveScene() const {
  engine::Tweens::KillAllOfScene();
  try {
    Saved<ConvertedPlayerData>().SetDirty();
    DropSnapshot(to);
    if (to == SceneEnum::Game) Saved<GameStateSaveData>().CountTry();
  } catch (const std::exception& e) {
    OrvellFramework::TrackCrash(e.what());
  }
}

Task<bool> SceneTransition::LoadTarget() {
  for (;;) {
    try {
      co_await engine::LoadScene(SceneOf(to)).End();
      SceneTransitionManager::UpdateProgress(1, 0, to == SceneEnum::Game ? 0.5f : 1);
      current = to;
      co_return true;
    } catch (const std::exception& e) {
      engine::Log::Error("{} can't be loaded: {}", SceneOf(to).Path(), e.what());
    }
    if (!co_await TellFault()) co_return false;
  }
}

// A slow attempt isn't repeated while it runs: only one that has failed is begun anew.
Task<bool> SceneTransition::SetUpTarget() {
  for (Task<> work = PostLoad();;) {
    try {
      if (OrvellFramework::HasInternetReachability()) {
        co_await work;
      } else {
        co_await engine::WithTimeout(work, kOfflineLimit, &engine::Time::UnscaledNow);
      }
      co_return true;
    } catch (const std::exception& e) {
      engine::Log::Error("{} can't be set up: {}", SceneOf(to).Path(), e.what());
    }
    // Missing content may only be due to the missing network: the run isn't to blame.
    if (!OrvellFramework::HasInternetReachability()) Saved<GameStateSaveData>().ForgetTries();
    if (!co_await TellFault()) co_return false;
    if (!work.HasFailed()) continue;
    if (!co_await LoadAgain()) co_return false;
    work = PostLoad();
  }
}

// Loads the scene anew: a run that was set up half can't be continued.
Task<bool> SceneTransition::LoadAgain() {
  if (GameController* run = *GameController::instance) run->TakeDown();
  co_await Clear();
  co_return co_await LoadTarget();
}

// What remains once the scene is loaded: a run loads its stage and fills its pools.
Task<> SceneTransition::PostLoad() {
  if (to == SceneEnum::Game) {
    co_await (*InGameUIManager::instance)->StartGame();
  } else {
    co_await engine::WaitUntil(&NavMenuController::SceneReadyCheck);
  }
}

Task<bool> SceneTransition::TellFault() {
  const LoadingScreen& screen = *Need<LoadingScreen>();
  const bool isOnline = OrvellFramework::HasInternetReachability();
  RetryPopup& popup = isOnline ? *screen.somethingWentWrongPopup : *screen.noInternetPopup;
  using enum RetryPopup::Answer;
  const auto answer = co_await popup.Ask(!isOnline               ? "ui_start_noInternet"
                                         : to == SceneEnum::Game ? "ui_run_failed"
                                                                 : "ui_start_failed",
                                         to == SceneEnum::Game ? GoHome : TryAgain);
  co_return answer != GoHome;
}

void SceneTransition::OnReady() {
  if (from == SceneEnum::Main) {
    GlobalAudioHandler::PlaySyncedMusic();
    quellon::audio::Core::SetRealtimeState("Meta_Core", "Core", 1);
  }
  if (to == SceneEnum::Game) {
    Guarded(kSource, [] { (*InGameUIManager::instance)->FinalizeStart(); });
    AudioEvents::OnCoreStart->RaiseSafely(kSource);
    trusting = TrustRun();
  } else {
    AudioEvents::OnMetaStart->RaiseSafely(kSource);
  }
}

// Ends the run that can't be loaded, if there is one, and leads home.
void SceneTransition::LeaveBrokenRun() {
  if (GameController* run = *GameController::instance) return run->LoadMainMenu();
  SceneTransitionManager::LoadNewScene(SceneEnum::UI);
}
