#pragma once
#include "engine/ui/Text.h"
#include "run/display/RunPopup.h"
#include "run/screens/MainSkillBar.h"
#include "run/screens/PauseSkillBar.h"

// Pauses the run until the player goes on or gives up.
class PausePopup final : public RunPopup {
 public:
  engine::Ref<MainSkillBar> mainSkillBar;
  engine::Ref<PauseSkillBar> spells, passives;
  engine::Ref<engine::Text> place, totalReviveText, totalRerollText;
  engine::Ref<engine::SceneObject> quit;

  void Open() override;
  engine::Task<> AskToQuit();
  RECORD_OF(PausePopup, RunPopup, mainSkillBar, spells, passives, place, totalReviveText, totalRerollText, quit)
  ACTIONS_OF(PausePopup, RunPopup, AskToQuit)

 private:
  void ShowPlace();
};
