#include "menu/shop/RouletteStrip.h"

#include <cmath>
#include <utility>

#include "engine/core/SceneObject.h"
#include "ui/items/RewardTile.h"

COMPONENT(RouletteStrip);

namespace {

constexpr float kNear = 5;  // units: it takes as long for the last of them as for a hundred before

}  // namespace

void RouletteStrip::Show(const ItemList& items) {
  prizes = items;
  shown.assign(static_cast<size_t>(holder->Object().ChildCount()), -1);
  holder->SetAnchoredPosition({0, 0});
  PlaceTiles();
  passed = static_cast<int>(std::lround(BelowPointer()));
}

double RouletteStrip::BelowPointer() const {
  const double run = -static_cast<double>(holder->AnchoredPosition().x / holder->Object().LocalScale().x);
  return run / static_cast<double>(step) + (static_cast<double>(shown.size()) - 1) / 2;
}

float RouletteStrip::PlaceOf(int prize) const {
  const float fromStart = static_cast<float>(prize) - (static_cast<float>(shown.size()) - 1) / 2;
  return -fromStart * step * holder->Object().LocalScale().x;
}

void RouletteStrip::StopAt(int prize) {
  holder->SetAnchoredPosition({PlaceOf(prize), 0});
  PlaceTiles();
}

bool RouletteStrip::IsAt(int prize) const { return std::abs(holder->AnchoredPosition().x - PlaceOf(prize)) < kNear; }

void RouletteStrip::LateUpdate() {
  if (shown.empty()) return;
  PlaceTiles();
  const int now = static_cast<int>(std::lround(BelowPointer()));
  if (std::exchange(passed, now) != now) OnPassed.RaiseSafely("RouletteStrip");
}

// The tiles take turns: the one that has left at the left comes in again at the right, with another prize.
void RouletteStrip::PlaceTiles() {
  const int count = static_cast<int>(shown.size());
  const int first = static_cast<int>(std::ceil(BelowPointer() - count / 2.0));
  for (int prize = first; prize < first + count; prize++) {
    const bool isThere = prize >= 0 && prize < prizes.Count();
    const int tile = ((prize % count) + count) % count;
    engine::SceneObject& object = *holder->Object().Child(tile);
    object.SetActive(isThere);
    if (!isThere || std::exchange(shown[static_cast<size_t>(tile)], prize) == prize) continue;
    const float place = (static_cast<float>(prize) - static_cast<float>(count - 1) / 2) * step;
    object.Get<engine::Rect>()->SetAnchoredPosition({place, 0});
    object.Need<RewardTile>()->Show(prizes[prize], false);
  }
}
