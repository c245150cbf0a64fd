#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/Text.h"
#include "ui/KitBar.h"

// The bank below the last tier: with the Magic Pass it fills with gems once all tiers are open, and the season's end
// pays them.
class BattlePassBank final : public engine::Component {
 public:
  engine::Ref<engine::Text> mainText, infoText, total, costText;
  engine::Ref<KitBar> bar;

  void Show();
  RECORD(BattlePassBank, mainText, infoText, total, costText, bar)
};
