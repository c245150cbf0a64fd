#pragma once
#include "base/sounds/SfxManager.h"
#include "menu/rewards/RewardPanelHandler.h"
#include "ui/CustomPopup.h"

// Celebrates something over the whole menu, and closes with a tap anywhere once it may: its timeline "celebrate" says
// when, by "LetClose" or, after what was won has landed in a row, by "ShowRewards".
class Celebration : public CustomPopup {
 public:
  engine::Ref<RewardPanelHandler> rewards;         // none: there are no rewards
  engine::Ref<engine::SceneObject> goOn;           // "Tap to continue"
  SoundEvent blow = SoundEvent::ui_meta_level_up;  // the sound of Hit

  void Open() override;
  void Close() override;
  void Hit();  // something lands, as heavy as it looks
  virtual void LetClose() { IsInputEnabled = true; }
  engine::Task<> ShowRewards();

  void OnClick(const engine::TouchEvent&) override {
    if (IsInputEnabled && !IsResting() && !IsReading()) Close();
  }
  RECORD_OF(Celebration, CustomPopup, (rewards, Optional()), (goOn, Optional()), blow)
  ACTIONS_OF(Celebration, CustomPopup, Hit, LetClose, ShowRewards)

 private:
  bool IsInputEnabled = false;
};
