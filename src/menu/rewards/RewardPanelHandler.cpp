#include "menu/rewards/RewardPanelHandler.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Tweens.h"
#include "engine/ui/Entrance.h"
#include "engine/ui/Layout.h"
#include "ui/Rows.h"
#include "ui/items/RewardTile.h"

using namespace engine;

COMPONENT(RewardPanelHandler);

namespace {

constexpr float kFollow = 0.2f, kReturnSpeed = 2.5f;  // seconds; rows a second
constexpr float kLargest = 212, kShape = 1.05f;       // units: a tile's width; its height, in widths
constexpr float kGap = 0.16f;                         // between two tiles, in widths

}  // namespace

void RewardPanelHandler::Init(const ItemList& items) {
  count = items ? items.Count() : 0;
  Object().SetActive(false);
  Rows::Fill<RewardTile>(scrollRect->content, tile, count,
                         [&items](RewardTile& each, int index) { each.Show(items[index], false); });
}

Task<> RewardPanelHandler::AppearAsync() {
  if (count == 0) co_return;
  Fit();
  Object().SetActive(true);  // activating it plays its Entrance
  const Entrance& entrance = *Tiles().Need<Entrance>();
  scrollRect->horizontal = false;
  co_await WaitSecondsUnscaled(entrance.after);
  for (int i = 0; i < count; i++) {
    ScrollTo(scrollRect->GetScrollToCenter(*Tiles().Child(i)->Get<Rect>()).x, kFollow).Eased(Ease::InOutSine);
    co_await WaitSecondsUnscaled(i + 1 < count ? entrance.stagger : entrance.seconds);
  }
  ScrollTo(0, kReturnSpeed).WithSpeed().Eased(Ease::OutBack).OnComplete(this, [this] {
    scrollRect->horizontal = true;
  });
}

void RewardPanelHandler::Fit() {
  constexpr int kMost = 6;
  const float view =
      Object().Parent()->Need<Rect>()->Size().x + Need<Rect>()->sizeDelta.x + scrollRect->Get<Rect>()->sizeDelta.x;
  const float seen = count > kMost ? kMost + 0.5f : static_cast<float>(count);
  auto& row = *Tiles().Need<Row>();
  const float width =
      std::min(kLargest, (view - row.margins.left - row.margins.right) / (seen + kGap * (std::ceil(seen) - 1)));
  row.spacing = kGap * width;
  Tiles().Need<LayoutItem>()->smallestWidth = view;  // fewer stand in the middle
  for (int i = 0; i < count; i++) Tiles().Child(i)->Get<Rect>()->SetSize({width, kShape * width});
}

Tween RewardPanelHandler::ScrollTo(float place, float seconds) {
  const auto now = [this] { return scrollRect->NormalizedPosition().x; };
  const auto set = [this](float to) { scrollRect->SetNormalizedPosition({to, 0}); };
  return Tweens::To(this, now, set, place, seconds).Unscaled();
}

void RewardPanelHandler::Flow() {
  for (int i = 0; i < count; i++) Tiles().Child(i)->Need<RewardTile>()->Flow();
}
