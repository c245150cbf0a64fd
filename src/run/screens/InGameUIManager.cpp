#include "run/screens/InGameUIManager.h"

#include <cmath>

#include "base/graphics/FPSRecorder.h"
#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/SettingsSaveData.h"
#include "base/texts/LanguageManager.h"
#include "engine/App.h"
#include "engine/core/Guard.h"
#include "engine/core/Services.h"
#include "engine/core/Tweens.h"
#include "engine/world/Pointer.h"
#include "partners/ads/BrennetAdsSdkHandler.h"
#include "player/config/RemoteConfigData.h"
#include "player/config/StageData.h"
#include "player/economy/EconomyFormulas.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/offers/OfferTriggers.h"
#include "player/progress/AdData.h"
#include "player/progress/BossRushData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/CustomEventTracker.h"
#include "player/progress/TrackingEventData.h"
#include "run/flow/GameController.h"
#include "run/screens/OfferedSkills.h"
#include "run/screens/ReviveUI.h"
#include "run/screens/RunEnd.h"
#include "run/state/GameStateSaveData.h"
#include "run/state/RunKind.h"
#include "ui/Popups.h"

using engine::Tweens;
using orvell::OrvellFramework;

COMPONENT(InGameUIManager);

namespace {

GameController& Run() { return **GameController::instance; }

int Attempts(const RunKind& kind) {
  auto& data = Saved<TrackingEventData>();
  return kind.IsBossRush() ? data.GetBossRushAttempts(*BossRushData::difficulty) : data.GetStageAttempts(kind.stage);
}

std::string EnglishTitle(int stage) { return LanguageManager::GetEnglishString(StageData::TitleKey(stage)); }

}  // namespace

// ---- The start

void InGameUIManager::Start() {
  analogGo->SetActive(!Saved<SettingsSaveData>().joystickDisabled);
  GameStateEntity* state = Contexts::sharedInstance().gameState.CreateEntity();
  state->AddAnyReviveListener(this);
  state->AddAnyGameOverListener(this);
  engine::App::OnFocus().At(0).Add(this, &InGameUIManager::OnFocus);
  OrvellFramework::OnApplicationPaused->Add(this, &InGameUIManager::OnCovered);
  if (OrvellFramework::Settings().rerollResetAttemptEachGame) {
    Saved<AdData>().GetRewardedAdData(RewardedType::Reroll).GainMaxAttempts();
  }
}

engine::Task<> InGameUIManager::StartGame() {
  co_await Run().StartGame();
  co_await Run().Initialize();
  engine::Guarded("counting a run", [this] { LoadingComplete(false); });
  Contexts::sharedInstance().game.isGameStart(true);
}

// A run that goes on after the tutorial costs no energy.
void InGameUIManager::LoadingComplete(bool tutorialComplete) {
  if (*FPSRecorder::instance) (*FPSRecorder::instance)->Reset();
  if (SaveLoadManager::IsTutorialActive()) return;
  GameStateSaveData& save = Saved<GameStateSaveData>();
  const RunKind& kind = RunKind::Current();
  const bool isFirst = Attempts(kind) == 0;
  if (kind.IsBossRush()) {
    Saved<BossRushData>().PayTry();
    SaveLoadManager::SaveSoon();  // or closing the game would give the try back
    TrackingEventData::SendStageStartEvent();
  } else if (save.IsBegun()) {
    TrackingEventData::SendStageContinueEvent();
  } else {
    TrackingEventData::SendStageStartEvent();
    if (!tutorialComplete) {
      Saved<SecondaryCurrencyData>().SpendEnergy(ContextCategory::StartStage,
                                                 SaveLoadManager::remoteConfigData().energyPerPlay);
      OfferTriggers::Raise(OfferTriggerType::Attempt);
      CustomEventTracker::GainProgress(CustomEventType::PlayXGames, 1);
    }
  }
  Saved<ConvertedPlayerData>().SetDirty();
  OrvellFramework::OnGameStarted(kind.stage + 1,
                                 kind.IsBossRush() ? BossRushData::GetModeName() : EnglishTitle(kind.stage),
                                 isFirst ? orvell::StartType::First : orvell::StartType::Retry);
  if (kind.IsBossRush()) return;
  save.gameStart = true;
  save.SetDirty();
}

void InGameUIManager::FinalizeStart() {
  hud->Play("open");
  if (OfferedSkills* offer = *OfferedSkills::instance) offer->CheckInitial();  // cards from before the run was left
  slotMachineUI->CheckInitial();
  healthBar->SetActive(true);
  UpdateGoldText(false);
  Run().phase = GameController::Phase::Seen;
  OnFocus(engine::App::HasFocus());  // the player may have gone to another window meanwhile
  const auto* adverts = engine::Services::Find<orvell::BrennetAdsSdkHandler>();
  if (adverts && adverts->IsCovering()) OnCovered(true);  // one that he had asked for at home has come late
  if (Run().pausedUntilTouch) OpenTutorialMovementVisual();
  if (OrvellFramework::Settings().isBannerEnabled) Tweens::Delay(this, 1.5f, &OrvellFramework::ShowBanner);
}

// ---- Pauses

void InGameUIManager::OnFocus(bool hasFocus) {
  if (!hasFocus && !Run().GetPaused()) Pause();
}

// Pauses the run while an advert covers it. A run that is paused already stays with whoever has paused it.
void InGameUIManager::OnCovered(bool isCovered) {
  if (!isCovered) return underAdvert.GiveBack();
  const GameController* run = *GameController::instance;
  if (run && run->IsSeen() && !run->GetPaused() && !engine::App::IsMinimised()) underAdvert.Take();
}

// The pause popup opens even while the run waits for a touch: the player needn't go on first.
void InGameUIManager::Pause() {
  const auto hero = Contexts::sharedInstance().game.playerEntity();
  const bool isCovered = Run().GetPaused() && !Run().pausedUntilTouch;
  if (!Run().IsSeen() || isCovered || gameover || (hero && hero->isDead())) return;
  Popups::Open("popups/pause");
}

void InGameUIManager::OpenTutorialMovementVisual() {
  if (!Run().IsSeen()) return;  // cards of the last session may come first
  Tweens::Kill(tutorialGraphicCg);
  hint->Object().SetActive(Run().pausedUntilTouch);  // the tutorial's banner already tells how to walk
  tutorialGraphicCg->Object().SetActive(SaveLoadManager::IsTutorialActive());
  tutorialGraphicCg->alpha = 1;
  Fade(tutorialMovementCg, true);
}
void InGameUIManager::CloseTutorialMovementVisual() { Fade(tutorialMovementCg, false); }

void InGameUIManager::Fade(engine::Group* hint, bool isShown) {
  Tweens::Kill(hint, true);
  if (isShown) hint->Object().SetActive(true);
  const auto fade = engine::FadeGroup(hint, isShown ? 1 : 0, 0.5f).Unscaled();
  if (!isShown) fade.OnComplete(hint, [hint] { hint->Object().SetActive(false); });
}

// In the first run the hand that shows how to walk fades while the player touches the screen.
void InGameUIManager::Update() {
  if (!SaveLoadManager::IsTutorialActive() || engine::Pointer::IsPressed() == engine::Pointer::IsReleased()) return;
  engine::FadeGroup(tutorialGraphicCg, engine::Pointer::IsPressed() ? 0.1f : 1, 0.2f);
}

// ---- What the player sees during the run

void InGameUIManager::UpdateGoldText(bool animate) {
  GameStateContext& state = Contexts::sharedInstance().gameState;
  const int gold = state.hasGoldCollected() ? state.goldCollected().value : 0;
  totalGoldGained =
      std::trunc(EconomyFormulas::GetDropMultiplier(RunKind::Current().stage, false) * static_cast<float>(gold));
  const auto total = static_cast<double>(totalGoldGained);
  goldText->Object().SetActive(total > 0);  // hidden until the run has brought gold
  animate ? void(goldText->CountTo(total)) : goldText->Show(total);
}

void InGameUIManager::ShowAlert(Display::Alert kind, const std::string& text) {
  gameAlert->Warn(static_cast<int>(kind), text);
}
void InGameUIManager::ShowTutorial(const std::string& text) { gameAlert->Show(0, text); }
void InGameUIManager::CloseAlert() { gameAlert->Close(); }

// ---- The end

void InGameUIManager::OnAnyRevive(GameStateEntity&, bool) {
  const bool hasExtraLife = Contexts::sharedInstance().game.playerEntity()->extraLives().value >= 0;
  auto& offer = *Popups::Get<ReviveUI>("popups/revive");
  hasExtraLife ? offer.UseExtraLife() : offer.Open();
}

// Whatever fails here, the player gets his rewards and comes home.
void InGameUIManager::OnAnyGameOver(GameStateEntity&, bool success, bool canceled) {
  if (std::exchange(gameover, true)) return;
  engine::Guarded("the display at a run's end", [this] {
    hud->Play("close");
    CloseAlert();
  });
  engine::Guarded("chests at a run's end", [this] { slotMachineUI->EndRun(); });
  RunEnd::EndGame(success, canceled);
}
