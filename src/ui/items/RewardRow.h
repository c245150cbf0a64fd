#pragma once
#include <vector>

#include "engine/content/AssetRef.h"
#include "engine/ui/Layout.h"
#include "ui/items/RewardTile.h"

// Rewards side by side, as large as their place allows; in several lines where that makes them larger.
// `kit/reward-row`:
//   rewards->Show(bundle.GetItemsToShow());
class RewardRow final : public engine::Component {
 public:
  using Needs = engine::Grid;
  engine::AssetRef tile = "kit/reward-item";  // has a RewardTile
  float scale = 1;                            // of a tile where there is room for it; 1: its usual size
  engine::Vec2 room{0};                       // units that all tiles together may take; 0: the rectangle of the row

  void Show(const ItemList& items, bool areTaken = false);
  void Flow(const std::vector<ItemType>& staying = {});  // all rewards but those types, to where they are kept
  int Count() const { return count; }
  RewardTile& Tile(int index) const;
  RECORD(RewardRow, tile, scale, room)

 private:
  void Fit();

  int count = 0;
};
