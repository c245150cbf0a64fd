#include "menu/pass/BattlePassEndPopup.h"

#include "base/sounds/SfxManager.h"
#include "base/texts/CalcUtils.h"
#include "menu/pass/BattlePassManager.h"
#include "menu/pass/Pass.h"
#include "menu/rewards/RewardsPopup.h"
#include "ui/Popups.h"

COMPONENT(BattlePassEndPopup);

void BattlePassEndPopup::Open() {
  if (isOpen) return;
  SetTexts();
  SeasonPopup::Open();
  SfxManager::Play2D(SoundEvent::ui_meta_season_end);
}

void BattlePassEndPopup::SetTexts() {
  const int gems = Pass().GetBankTotalGem();
  const bool hasBank = Pass().IsPremium() && gems > 0;
  const int waiting = Pass().GetClaimableRewardCount();
  tierText->SetText(std::to_string(Pass().GetCurrentStep(true)));
  waitingText->Object().SetActive(waiting > 0);
  ShowWaiting(*waitingText, waiting);
  gemText->SetText(CalcUtils::FormatNumber(gems));
  bankGo->SetActive(hasBank);
  noBankGo->SetActive(!hasBank);
  claim->text->SetKey(hasBank ? "ui_claim" : "ui_continue");
}

// Whoever taps on without looking sweeps it away, and is paid when he comes home next.
void BattlePassEndPopup::Claim() {
  const bool isMeant = !IsResting();
  Close();
  if (!isMeant) return;
  const ItemList paid = Pass().ClaimEndRewards();
  if (paid && !paid.IsEmpty()) Popups::Get<RewardsPopup>("popups/rewards")->Open(paid);
  (*BattlePassManager::Instance)->GoOn();
}
