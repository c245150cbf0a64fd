#pragma once
#include "engine/ui/Text.h"
#include "run/screens/MainSkillBar.h"
#include "run/screens/PauseSkillBar.h"
#include "run/screens/RunPause.h"
#include "ui/CustomPopup.h"

// The run stands still until the player goes on or leaves it.
class PausePopup final : public CustomPopup {
 public:
  engine::Ref<MainSkillBar> mainSkillBar;
  engine::Ref<PauseSkillBar> spells, passives;
  engine::Ref<engine::Text> place, totalReviveText, totalRerollText;
  engine::Ref<engine::SceneObject> quit;

  void Open() override;
  void Continue();
  void AskToQuit();
  RECORD_OF(PausePopup, CustomPopup, mainSkillBar, spells, passives, place, totalReviveText, totalRerollText, quit)
  ACTIONS_OF(PausePopup, CustomPopup, Continue, AskToQuit)

 private:
  void ShowPlace();
  RunPause pause;
};

// Asks before a run is given up.
class QuitPopup final : public CustomPopup {
 public:
  void Open() override;
  void Close() override;
  void Quit();
  RECORD_OF(QuitPopup, CustomPopup)
  ACTIONS_OF(QuitPopup, CustomPopup, Quit)

 private:
  RunPause pause;
};
