#include "menu/events/RewardPanel.h"

#include <algorithm>
#include <vector>

#include "base/save/SaveLoadManager.h"
#include "engine/core/Log.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Canvas.h"
#include "player/items/ItemKinds.h"
#include "player/progress/StageProgressData.h"

using namespace engine;

COMPONENT(RewardPanel);

namespace {

constexpr float kNextPlace = 0.3f;  // tiles to the right of the last one: they all make room
constexpr float kBounce = 1.3f, kBounceSeconds = 0.15f;

RewardData ExpansionOf(const RemoteRewardData& data) {
  return data.GetRewardData(Saved<StageProgressData>().GetLastUnlockedStageIndex(), false);
}

ItemPtr FirstOf(const ItemList& items) {
  if (!items.IsEmpty()) return items[0];
  Log::Error("Reward data is empty");
  return std::make_shared<ItemKey>();
}

bool LookAlike(const Item& one, const Item& other) {
  return one.IsExactlySame(other) && one.questionMark == other.questionMark;
}

}  // namespace

void RewardPanel::Initialize(const RemoteRewardData& data) {
  fade.Kill();
  SetOpacity(1);
  SetRewardsColor(Color());
  uiRewardItems->Show({});  // what is shown keeps its place
  CurrentRewards = data.Settled();
  UpdateRewardsPanel();
}

void RewardPanel::UpdateRewards(const RemoteRewardData& newReward) {
  CurrentRewards = CurrentRewards.Settled();
  CurrentRewards.Merge(newReward.Settled());
  UpdateRewardsPanel();
}

void RewardPanel::UpdateRewardsPanel() {
  const ItemList items = InTheirPlaces(GetItemsToShow(CurrentRewards));
  const float beyond = static_cast<float>(items.Count()) - scaleLimit.x, all = scaleLimit.y - scaleLimit.x;
  const float part = beyond <= 0 ? 0 : all <= 0 ? 1 : std::min(beyond / all, 1.0f);
  uiRewardItems->scale = 1 + (minRewardScale - 1) * part;
  uiRewardItems->Show(items);
}

// What is seen already stays where it is. What is new takes the place of what has gone, or comes last.
ItemList RewardPanel::InTheirPlaces(const ItemList& items) const {
  std::vector<ItemPtr> left(items.begin(), items.end()), places;
  const auto take = [&left](auto found) {
    const ItemPtr item = *found;
    left.erase(found);
    return item;
  };
  for (int i = 0; i < ActiveItemCount(); i++) {
    const Item& shown = *uiRewardItems->Tile(i).Shown();
    const auto same = std::ranges::find_if(left, [&](const ItemPtr& item) { return LookAlike(*item, shown); });
    places.push_back(same == left.end() ? nullptr : take(same));
  }
  for (ItemPtr& place : places) {
    if (!place && !left.empty()) place = take(left.begin());
  }
  places.insert(places.end(), left.begin(), left.end());
  std::erase(places, nullptr);
  ItemList ordered = ItemList::New();
  for (const ItemPtr& item : places) ordered.Add(item);
  return ordered;
}

void RewardPanel::AnimateFade(float endValue, float duration) {
  fade.Kill();
  fade = FadeGroup(Need<Group>(), endValue, duration);
}

void RewardPanel::SetRewardsColor(const Color& color) {
  Group& group = *uiRewardItems->Need<Group>();
  group.brightness = (color.r + color.g + color.b) / 3;
  group.alpha = color.a;
}

RewardTile* RewardPanel::GetRewardItem(const RemoteRewardData& reward) const {
  const ItemList items = GetItemsToShow(reward);
  for (int i = 0; i < ActiveItemCount() && !items.IsEmpty(); i++) {
    if (LookAlike(*items[0], *uiRewardItems->Tile(i).Shown())) return &uiRewardItems->Tile(i);
  }
  return nullptr;
}

Vec3 RewardPanel::GetRewardPosition(const RemoteRewardData& reward) const {
  if (ActiveItemCount() == 0) return Object().Position();
  LayoutNow(*uiRewardItems->Get<Rect>());  // the reward may have come just now
  if (const RewardTile* tile = GetRewardItem(reward)) return tile->Object().Position();
  const SceneObject& last = uiRewardItems->Tile(ActiveItemCount() - 1).Object();
  const Rect::Corners corners = last.Get<Rect>()->WorldCorners();
  return last.Position() + (corners.points[1] - corners.points[0]) * kNextPlace;
}

Sequence RewardPanel::AnimateItemBounce(const RemoteRewardData& reward) const {
  const Sequence bounce = Sequence::New(this);
  if (const RewardTile* tile = GetRewardItem(reward)) {
    SceneObject& object = tile->Object();
    bounce.AppendCallback(&object, [&object] { object.SetLocalScale(Vec3(kBounce)); });
    bounce.Append(Tweens::Scale(&object, Vec3(1), kBounceSeconds));
  }
  return bounce;
}

ItemList RewardPanel::GetItemsToShow(const RemoteRewardData& data) { return ExpansionOf(data).GetItemsToShow(); }
ItemList RewardPanel::GetItemsToGain(const RemoteRewardData& data) { return ExpansionOf(data).GetItemsToGain(); }
ItemPtr RewardPanel::GetFirstItemToShow(const RemoteRewardData& data) { return FirstOf(GetItemsToShow(data)); }
ItemPtr RewardPanel::GetFirstItemToGain(const RemoteRewardData& data) { return FirstOf(GetItemsToGain(data)); }
