#include "ui/items/RewardRow.h"

#include <algorithm>

#include "engine/ui/Canvas.h"
#include "ui/Rows.h"

using namespace engine;

COMPONENT(RewardRow);

namespace {

constexpr Vec2 kTile{170, 180};
constexpr float kLetters = 28;     // units: the smallest letters on a tile of that size
constexpr float kWorthIt = 1.1f;   // another line must make them so much larger
constexpr float kSmallest = 0.1f;  // of a tile: in a place without any room

}  // namespace

void RewardRow::Show(const ItemList& items, bool areTaken) {
  count = items ? items.Count() : 0;
  Fit();
  const float letters = kLetters * std::min(Get<Grid>()->cellSize.x / kTile.x, 1.0f);
  Rows::Fill<RewardTile>(Get<Rect>(), tile, count, [&](RewardTile& each, int index) {
    each.amountText->smallest = letters;
    each.Show(items[index], areTaken);
  });
}

void RewardRow::Fit() {
  Grid& grid = *Get<Grid>();
  Vec2 place = room;
  if (place == Vec2(0)) {
    LayoutFirst(*Get<Rect>());
    place = Get<Rect>()->Size();
  }
  float best = kSmallest;
  for (int lines = 1; lines <= count; lines++) {
    const int across = (count + lines - 1) / lines;
    const Vec2 share = (place + grid.spacing) / Vec2(across, lines) - grid.spacing;
    const float size = std::min({scale, share.x / kTile.x, share.y / kTile.y});
    if (lines > 1 && size < best * kWorthIt) continue;
    best = std::max(size, kSmallest);
    grid.columns = across;
  }
  grid.cellSize = kTile * best;
}

RewardTile& RewardRow::Tile(int index) const { return *Object().Child(index)->Need<RewardTile>(); }

void RewardRow::Flow(const std::vector<ItemType>& staying) {
  for (int i = 0; i < count; i++) {
    if (std::ranges::find(staying, Tile(i).Shown()->type) == staying.end()) Tile(i).Flow();
  }
}
