#pragma once
#include "base/save/Savable.h"
#include "engine/data/Record.h"

// Which tutorials of the menu are done or due.
class TutorialData : public Savable {
 public:
  bool keyTutorialDone = false, gearEquipTutorialDone = false, gearUpgradeTutorialDone = false,
       gearFuseTutorialDone = false, permanentUpgradeTutorialDone = false, startStageTutorialDone = false,
       heroTutorialDone = false;
  bool showKeyTutorial = false, showGearEquipTutorial = false, showGearUpgradeTutorial = false,
       showGearFuseTutorial = false, showPermanentUpgradeTutorial = false, showStartStageTutorial = false,
       showHeroTutorial = false;

  void CheckGearUpgradeTutorial();
  void CheckGearFuseTutorial();
  void CheckGearEquipTutorial();
  void CheckKeyTutorial();
  void CheckPermanentUpgradeTutorial();
  void CheckStartStageTutorial() { showStartStageTutorial = false; }
  void CheckHeroTutorial();
  void CheckAllTutorials();

  RECORD(TutorialData, keyTutorialDone, gearEquipTutorialDone, gearUpgradeTutorialDone, gearFuseTutorialDone,
         permanentUpgradeTutorialDone, startStageTutorialDone, heroTutorialDone, showKeyTutorial, showGearEquipTutorial,
         showGearUpgradeTutorial, showGearFuseTutorial, showPermanentUpgradeTutorial, showStartStageTutorial,
         showHeroTutorial)
};
