#pragma once
#include "engine/content/Action.h"
#include "ui/CustomTooltip.h"
#include "ui/items/RewardRow.h"

// What is in a chest: a tap on it opens this, another tap or scrolling closes it, and it goes by itself. On
// kit/tooltip-tiles.
class ChestTip final : public engine::Component {
 public:
  using Needs = CustomTooltip;
  engine::Ref<RewardRow> tiles;

  void Hold(const ItemList& items);  // what it will show
  void Explain();                    // or no longer, when it does
  RECORD(ChestTip, tiles)
  ACTIONS(ChestTip, Explain)

 private:
  ItemList items;
};
