#include "data/progress/TutorialData.h"

#include "data/SaveLoadManager.h"
#include "data/economy/CurrencyData.h"
#include "data/items/GearsData.h"
#include "data/progress/FeatureUnlockData.h"
#include "data/settings/OrvellFrameworkSettings.h"
#include "services/OrvellFramework.h"

SAVABLE(TutorialData, 13);

void TutorialData::CheckGearUpgradeTutorial() {
  showGearUpgradeTutorial = !gearUpgradeTutorialDone && Saved<GearsData>().CanUpgradeAnyItem();
}
void TutorialData::CheckGearFuseTutorial() {
  showGearFuseTutorial = !gearFuseTutorialDone && Saved<GearsData>().CanFuseItems();
}
void TutorialData::CheckGearEquipTutorial() {
  showGearEquipTutorial = !gearEquipTutorialDone && !Saved<GearsData>().unequippedGears.IsEmpty();
}
void TutorialData::CheckKeyTutorial() {
  showKeyTutorial = !keyTutorialDone && !Saved<CurrencyData>().silverKeys.IsEmpty();
}
void TutorialData::CheckPermanentUpgradeTutorial() {
  showPermanentUpgradeTutorial =
      !permanentUpgradeTutorialDone && Saved<FeatureUnlockData>().IsPermanentUpgradeFeatureUnlocked();
}
void TutorialData::CheckHeroTutorial() {
  showHeroTutorial = !heroTutorialDone && Saved<FeatureUnlockData>().newFeaturePopupHeroComplete;
}

void TutorialData::CheckAllTutorials() {
  if (orvell::OrvellFramework::Settings().skipTutorial) return;
  CheckGearUpgradeTutorial();
  CheckGearFuseTutorial();
  CheckGearEquipTutorial();
  CheckKeyTutorial();
  CheckPermanentUpgradeTutorial();
  CheckStartStageTutorial();
  CheckHeroTutorial();
}
