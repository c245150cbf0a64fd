#include "menu/pass/BattlePassBank.h"

#include "base/settings/OrvellFramework.h"
#include "base/texts/CalcUtils.h"
#include "engine/ui/Timelines.h"
#include "menu/pass/Pass.h"

COMPONENT(BattlePassBank);

void BattlePassBank::Show() {
  const bool isOpen = Pass().IsBankAvailable();
  Need<engine::Timelines>()->Play(isOpen ? "open" : Pass().IsPremium() ? "waiting" : "locked").Complete();
  Pass().IsPremium() ? infoText->Write([] { return Pass().GetQuestBonusBankProgressText(); })
                     : infoText->SetKey("ui_bonusBank_getPass");
  if (!isOpen) {
    mainText->Show("ui_bonusBank_getPass2", Pass().GetStepCount());
    return costText->SetText(orvell::OrvellFramework::GetLocalizedProductPriceString(Pass().GetPremiumProductId()));
  }
  mainText->Write([] { return Pass().GetQuestBonusBankMainText(); });
  total->SetText("<sprite name=emoji/gem-stone> " + CalcUtils::FormatNumber(Pass().GetBankTotalGem()));
  bar->Show(Pass().GetBankCurrentProgress(), Pass().GetBankCurrentTarget());
  if (Pass().IsBankFinished()) bar->text->SetKey("ui_completed");
}
