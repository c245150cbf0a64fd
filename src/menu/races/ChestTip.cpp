#include "menu/races/ChestTip.h"

#include "engine/core/Tweens.h"

COMPONENT(ChestTip);

void ChestTip::Hold(const ItemList& newItems) {
  Need<CustomTooltip>()->Close();
  items = newItems;
}

// Tiles are made only for who wants to see them: a board has many chests.
void ChestTip::Explain() {
  autoClose.Kill();
  CustomTooltip& tip = *Need<CustomTooltip>();
  if (!tip.GetIsOpen()) {
    tiles->Show(items);
    autoClose = engine::Tweens::Delay(&tip, tooltipAutoCloseDelay, &CustomTooltip::Close).Unscaled();
  }
  tip.Toggle();
}
