#include "run/screens/ReviveUI.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/texts/CalcUtils.h"
#include "ecs/Contexts.h"
#include "engine/core/Tweens.h"
#include "player/config/RemoteConfigData.h"
#include "player/config/StageData.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/heroes/HeroesData.h"
#include "player/items/ItemKinds.h"
#include "player/progress/AdData.h"
#include "player/progress/CustomEventTracker.h"
#include "run/flow/GameController.h"
#include "run/state/RunKind.h"
#include "run/waves/Waves.h"
#include "ui/Popups.h"
#include "ui/buying/MiniShopPopup.h"
#include "ui/buying/Sale.h"
#include "ui/flow/OrvellFlowHandler.h"

using orvell::OrvellFramework;

COMPONENT(ReviveUI);

namespace {

constexpr int kLastSeconds = 3;
constexpr float kSecondsToGetUp = 0.6f;

GameStateContext& State() { return Contexts::sharedInstance().gameState; }

// False once the player has decided: two fingers, or a tap on the closing popup, mustn't pay twice or for a lost run.
bool IsUndecided() { return State().hasRevive() && !State().hasGameOver() && !Popups::Opened("popups/quit"); }

RewardedAdData& Adverts() {
  return Saved<AdData>().GetRewardedAdData(RunKind::Current().IsBossRush() ? RewardedType::ReviveBossRush
                                                                           : RewardedType::Revive);
}

}  // namespace

// ---- What is offered

// What he buys here may open another way back.
void ReviveUI::Start() {
  IapManager::OnBought->Add(this, [this] {
    if (isOpen) Initialize();
  });
  OrvellFlowHandler::OnAmountChanged->Add(this, &ReviveUI::ShowWallet);
  reviveOffer->OnReviveOfferClicked.Add(this, &ReviveUI::PauseCount);
  reviveOffer->OnReviveFailed.Add(this, [this] { ContinueCount(); });
  reviveOffer->OnReviveBought.Add(this, [this] { ContinueCount(); });
}

// What was hit as the offer came dies in the next frame, and it may be the last boss: then the hero has won, and nobody
// pays for a second life.
void ReviveUI::Update() {
  if (!isOpen || !State().hasRevive() || !Waves::IsWon(Contexts::sharedInstance().game, State())) return;
  State().RemoveRevive();
  countTween.Kill();
  CustomPopup::Close();
}

void ReviveUI::Open() {
  pause.Take();
  LetFlyHere();
  reviveOffer->Init();
  Initialize();
  ShowWhoFell();
  SetUsable(true);
  StartCount();
  CustomPopup::Open();
}

// In a boss rush each revive costs more than the last.
void ReviveUI::Initialize() {
  const auto rush = RunKind::Current().Rush();
  const int number =
      rush ? rush->reviveCount - Contexts::sharedInstance().game.playerEntity()->availableRevives().value : 1;
  const auto& wallet = Saved<SecondaryCurrencyData>();
  const int tokens = wallet.GetToken(TokenType::REVIVE);
  tokenCost = number;
  gemCost = SaveLoadManager::remoteConfigData().ReviveTokenGemValue * number;
  const bool hasTokens = tokens >= tokenCost;
  const bool hasAdvert = rush ? rush->reviveAdCount >= number : Adverts().IsAvailable();
  tokenButton->Object().SetActive(hasTokens);
  gemButton->Object().SetActive(!hasTokens);
  adButton->Object().SetActive(hasAdvert && !(hasTokens && OrvellFramework::Settings().forceReviveToken));
  tokenAmountText->Show("xAmount", tokenCost);
  gemAmountText->Show("xAmount", gemCost);
  ShowLead(Saved<CurrencyData>().gem >= gemCost);
  ShowWallet();
}

// A run has no other place for what he buys here.
void ReviveUI::LetFlyHere() {
  OrvellFlowHandler* const flights = *OrvellFlowHandler::instance;
  if (!flights || flights->places.Count() > 0) return;
  flights->places.Add({ItemType::Gem, &gemTotalAmount->Object()});
  flights->places.Add({ItemType::Token, &reviveTotalAmount->Object()});
}

// Less what still flies in.
void ReviveUI::ShowWallet() {
  const auto& wallet = Saved<SecondaryCurrencyData>();
  const auto show = [](engine::Text& text, double owned, double inAir) {
    text.SetText(CalcUtils::FormatNumber(std::max(owned - inAir, 0.0)));
  };
  const auto tokens = [&](TokenType type) { return static_cast<double>(wallet.GetToken(type)); };
  show(*gemTotalAmount, Saved<CurrencyData>().gem, OrvellFlowHandler::AmountInAir(ItemType::Gem));
  show(*reviveTotalAmount, tokens(TokenType::REVIVE), OrvellFlowHandler::AmountInAir(ItemType::Token));
  show(*rerollTotalAmount, tokens(TokenType::REROLL), 0);
}

// Highlights one choice. If the player hasn't enough gems, that button leads to more, and comes behind the advert's.
// The order stays until the next fall: who has just bought gems must find each button where it was.
void ReviveUI::ShowLead(bool canPayGems) {
  const bool adLeads = !canPayGems && gemButton->Object().IsActive();
  tokenButton->Need<engine::Timelines>()->Play("lead");
  gemButton->Need<engine::Timelines>()->Play(canPayGems ? "lead" : "lack");
  adButton->Need<engine::Timelines>()->Play(adLeads ? "lead" : "follow");
  if (!isOpen) adButton->Object().SetSiblingIndex(adLeads ? 0 : 2);
  gemDetailText->SetKey(canPayGems ? "ui_revive_fullDetail" : "ui_toast_Gems");
}

void ReviveUI::ShowWhoFell() {
  const HeroesData& heroes = Saved<HeroesData>();
  hero->SetPicture(heroes.GetHeroData(heroes.GetCurrentHeroType()).activePortraitRef);
  if (RunKind::Current().IsBossRush()) return waveText->Show("ui_revive_rush");
  waveText->Show("ui_revive_wave", State().hasWave() ? State().wave().value + 1 : 1, StageData::kWaves);
}

// ---- The clock

void ReviveUI::StartCount() {
  countSeconds = static_cast<float>(std::max(OrvellFramework::Settings().reviveTime, 1));
  shownSecond = -1;
  ShowCount(countSeconds - 1);
  countTween = engine::Tweens::To(
                   this, [this] { return countLeft; }, [this](float left) { ShowCount(left); }, 0, countSeconds)
                   .Eased(engine::Ease::Linear)
                   .Unscaled();
}

void ReviveUI::ShowCount(float left) {
  countLeft = left;
  fill->SetFillAmount(left / countSeconds);
  const int second = static_cast<int>(left + 0.99f);
  if (std::exchange(shownSecond, second) == second) return;
  countText->SetText(second > 0 ? std::to_string(second) : "");  // then the heart urges no more
  clock->Play(second > kLastSeconds ? "beat" : "lastBeat");
}

void ReviveUI::PauseCount() {
  SetUsable(false);
  countTween.Pause();
}

// Waits a frame: the tap that closed the advert must not hit a button below it.
engine::Task<> ReviveUI::ContinueCount() {
  co_await engine::WaitEndOfFrame();
  SetUsable(true);
  countTween.Play();
}

void ReviveUI::SetUsable(bool value) {
  for (CustomButton* each : {tokenButton.Get(), gemButton.Get(), adButton.Get()}) each->isInteractable = value;
}

// ---- What the player chooses

void ReviveUI::OnClickToken() {
  if (!IsUndecided()) return;
  if (!Saved<SecondaryCurrencyData>().TrySpendToken(ContextCategory::Revive, TokenType::REVIVE, tokenCost)) return;
  CustomEventTracker::GainProgress(CustomEventType::ReviveXTimesWithToken, 1);
  Revive(true, RevivedBy::Token);
}

void ReviveUI::OnClickGem() {
  if (!IsUndecided()) return;
  if (!Saved<CurrencyData>().TrySpendGem(ContextCategory::Revive, gemCost)) return void(shopping = OpenShop());
  CustomEventTracker::GainProgress(CustomEventType::ReviveXTimesWithGem, 1);
  Revive(true, RevivedBy::Gems);
}

engine::Task<> ReviveUI::OpenShop() {
  PauseCount();
  MiniShopPopup::OpenInGame(IapMenu::MINISHOP_REVIVE);
  co_await Popups::Get("popups/small-shop")->Closed();
  co_await ContinueCount();
}

void ReviveUI::OnClickAd() {
  if (!IsUndecided()) return;
  const engine::Ref<ReviveUI> screen(this);
  // A late one may find him on his feet, or his run over: then it helps him the next time.
  const auto revive = [screen] {
    if (screen && IsUndecided()) return screen->Revive(false, RevivedBy::Advert);
    Sale::GiveInstead({std::make_shared<Token>()});
  };
  const auto goOn = [screen] {
    if (screen) screen->ContinueCount();
  };
  if (Adverts().TryShowAd(&Saved<AdData>(), revive, goOn)) PauseCount();
}

void ReviveUI::AskToGiveUp() {
  // otherwise the player has just paid, or an advert is open
  if (isOpen && adButton->isInteractable) Popups::Open("popups/quit");
}

void ReviveUI::Revive(bool superRevive, RevivedBy by) {
  if (!IsUndecided()) return;
  countTween.Kill();
  CustomPopup::Close();
  ReviveHero(superRevive, by);
}

void ReviveUI::UseExtraLife() {
  ReviveHero(true, RevivedBy::ExtraLife);
  LetHimGetUp();
}

void ReviveUI::OnClosed() {
  if (OrvellFlowHandler* flights = *OrvellFlowHandler::instance) flights->places.Clear();
  if (!State().hasGameOver()) LetHimGetUp();
}

// First the player sees the hero stand up. Then the run waits for a touch, unless a finger steers already.
engine::Task<> ReviveUI::LetHimGetUp() {
  pause.EndWithoutTouch();
  co_await engine::WaitSecondsUnscaled(kSecondsToGetUp);
  const auto hero = Contexts::sharedInstance().game.playerEntity();
  if (hero && !hero->isDead()) RunPause::AwaitHand();
}

// The run stays paused: it would go on behind its results.
void ReviveUI::Close() {
  if (!adButton->isInteractable) return;  // an advert for a revive is open: the player used two fingers
  countTween.Kill();
  CustomPopup::Close();
  if (IsUndecided()) State().SetGameOver(false, false);
}
