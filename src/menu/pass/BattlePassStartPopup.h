#pragma once
#include "engine/ui/Text.h"
#include "menu/pass/SeasonPopup.h"

// A season introduces itself: its king, and what opens tiers. The button leads into the pass.
class BattlePassStartPopup final : public SeasonPopup {
 public:
  engine::Ref<engine::Text> titleText, seasonText, infoText;

  void Open() override;
  void Begin();
  RECORD_OF(BattlePassStartPopup, SeasonPopup, titleText, seasonText, infoText)
  ACTIONS_OF(BattlePassStartPopup, SeasonPopup, Begin)
};
