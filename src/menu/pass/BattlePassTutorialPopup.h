#pragma once
#include "engine/ui/Text.h"
#include "ui/TutorialPopup.h"

// Explains the pass: what opens tiers, and what they hold.
class BattlePassTutorialPopup final : public TutorialPopup {
 public:
  engine::Ref<engine::Text> infoText;  // of its first section

  void Open() override;
  RECORD_OF(BattlePassTutorialPopup, TutorialPopup, infoText)
};
