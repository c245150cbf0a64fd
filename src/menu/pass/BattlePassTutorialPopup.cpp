#include "menu/pass/BattlePassTutorialPopup.h"

#include "menu/pass/Pass.h"

COMPONENT(BattlePassTutorialPopup);

void BattlePassTutorialPopup::Open() {
  infoText->Write([] { return Pass().GetQuestInfoText(); });
  TutorialPopup::Open();
}
