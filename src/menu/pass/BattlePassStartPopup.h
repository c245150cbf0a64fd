#pragma once
#include "engine/ui/Text.h"
#include "menu/pass/SeasonPopup.h"

// A season introduces itself: its king, and what opens tiers. The button leads into the pass, the cross to
// its icon at home.
class BattlePassStartPopup final : public SeasonPopup {
 public:
  engine::Ref<engine::Text> titleText, seasonText, infoText;

  void Open() override;
  void Begin();
  void Leave();
  RECORD_OF(BattlePassStartPopup, SeasonPopup, titleText, seasonText, infoText)
  ACTIONS_OF(BattlePassStartPopup, SeasonPopup, Begin, Leave)
};
