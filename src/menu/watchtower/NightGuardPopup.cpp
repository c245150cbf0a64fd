#include "menu/watchtower/NightGuardPopup.h"

#include "base/save/SaveLoadManager.h"
#include "base/sounds/SfxManager.h"
#include "base/texts/LanguageManager.h"
#include "menu/rewards/RewardsPopup.h"
#include "menu/shell/GoNow.h"
#include "menu/watchtower/IdleEarningsSaveData.h"
#include "player/config/RemoteConfigData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/progress/AdData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/rewards/RewardData.h"
#include "ui/Popups.h"
#include "ui/buying/Sale.h"

COMPONENT(NightGuardPopup);

namespace {

constexpr float kWink = 0.85f;  // seconds

IdleEarningsSaveData& Tower() { return Saved<IdleEarningsSaveData>(); }
SecondaryCurrencyData& Purse() { return Saved<SecondaryCurrencyData>(); }
RewardedAdData& Attempts(RewardedType type) { return Saved<AdData>().GetRewardedAdData(type); }
int Tokens() { return Purse().GetToken(TokenType::NIGHTGUARD); }
int EnergyPrice() { return engine::ToInt(SaveLoadManager::remoteConfigData().GuardTokenEnergyValue); }
bool IsNewAgain(RewardedType type) { return Attempts(type).IsAvailable() && Attempts(type).GetFullNotification(); }

ItemList Give() {
  const ItemList rewards = Tower().NightguardClaimed();
  ConvertedPlayerData::CollectRewards(ContextCategory::NightGuard, rewards, true);
  return rewards;
}

QUEST_PLACE(
    NightGuard, .kinds = {ClaimNightGuardXTimes}, .open = [] { Popups::Open("popups/night-guard"); },
    .isThere = &IdleEarningsSaveData::IsOpen, .feature = FeatureType::IDLEEARNINGS);

}  // namespace

bool NightGuardPopup::HasNews() {
  return Tokens() > 0 || IsNewAgain(RewardedType::Nightguard) ||
         (Purse().energy >= static_cast<float>(EnergyPrice()) && IsNewAgain(RewardedType::NightguardGem));
}

void NightGuardPopup::Open() {
  UpdateUI();
  CustomPopup::Open();
  for (const RewardedType each : {RewardedType::Nightguard, RewardedType::NightguardGem}) {
    Attempts(each).ResetFullNotification();
  }
}

void NightGuardPopup::UpdateUI() {
  introText->Show("ui_nightGuard_hours", SaveLoadManager::remoteConfigData().nightGuardMinutes / 60);
  const ItemList rewards = Tower().GetNightGuardRewards();
  uiRewards->Show(
      RewardData::ConvertHiddenToQmark(Item::ConvertToHidden(rewards, {ItemType::Material, ItemType::Gear}, false)));
  nightGuardTokenText->SetText(std::to_string(Tokens()));
  nightGuardTokenAmountText->Show("xAmount", 1);
  ToggleButtons();
}

// What the player can't have isn't shown.
void NightGuardPopup::ToggleButtons() {
  const bool hasToken = Tokens() > 0;
  tokenGo->SetActive(hasToken);
  gemGo->SetActive(!hasToken);
  rewardedAdGo->SetActive(!hasToken && Attempts(RewardedType::Nightguard).IsAvailable());
  gemButton->Show({{"emoji/high-voltage", static_cast<double>(Purse().energy), static_cast<double>(EnergyPrice())}});
  if (!Attempts(RewardedType::NightguardGem).IsAvailable()) gemButton->Need<CustomButton>()->Disable();
  remaningAttemptText->Write([] {
    const std::string wait = Attempts(RewardedType::NightguardGem).GetWaitString();
    return wait.empty() ? Attempts(RewardedType::NightguardGem).GetString()
                        : engine::FillIn(LanguageManager::GetString("ui_refreshIn"), wait);
  });
}

void NightGuardPopup::OnClickToken() {
  if (Purse().TrySpendToken(ContextCategory::NightGuard, TokenType::NIGHTGUARD, 1)) Claim(Give());
}

void NightGuardPopup::OnClickGem() {
  if (!Attempts(RewardedType::NightguardGem).CanSpend()) return;
  if (!Purse().TrySpendEnergy(ContextCategory::NightGuard, EnergyPrice())) return void(Popups::Open("popups/energy"));
  Attempts(RewardedType::NightguardGem).SpendAttempt();
  Claim(Give());
}

void NightGuardPopup::OnClickAd() {
  Sale::GiveForAdvert(RewardedType::Nightguard, &Give, [popup = engine::Ref<NightGuardPopup>(this)](const auto& given) {
    if (popup) popup->Claim(given);
    return static_cast<bool>(popup);
  });
}

// He winks, then the player sees what he has brought.
engine::Task<> NightGuardPopup::Claim(ItemList given) {
  Rest(kWink);
  owl->Play("wink");
  SfxManager::Play2D(SoundEvent::ui_meta_owl);
  auto* rewards = Popups::Get<RewardsPopup>("popups/rewards");
  const engine::Task<> opening = rewards->OpenAfter(kWink, given);
  const bool hadToken = tokenGo->IsActive();
  UpdateUI();
  const bool isOtherPrice = hadToken && !tokenGo->IsActive();  // energy is asked for where the last token was
  co_await opening;
  co_await rewards->Closed();
  AwaitThumb(isOtherPrice ? ThumbRests::AfterPrice() : ThumbRests::AfterTaps());
}
