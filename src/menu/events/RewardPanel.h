#pragma once
#include "engine/core/Tween.h"
#include "engine/ui/Group.h"
#include "player/rewards/RemoteRewardData.h"
#include "ui/items/RewardRow.h"

// What an event has brought the player so far, as tiles on a plate: kit/reward-panel. `CurrentRewards` may grow while a
// new reward still flies here; it is seen with the next UpdateRewardsPanel. All that is merged into it has been settled
// (RemoteRewardData::Settled), or something else would be shown than is given.
class RewardPanel final : public engine::Component {
 public:
  using Needs = engine::Group;
  engine::Ref<RewardRow> uiRewardItems;
  engine::Vec2 scaleLimit{4, 8};  // tiles shrink from more than the first number on, up to the second one
  float minRewardScale = 1;       // of a tile when there are as many as the second number, or more

  RemoteRewardData CurrentRewards;

  void Initialize(const RemoteRewardData& data);
  void UpdateRewards(const RemoteRewardData& newReward);
  void UpdateRewardsPanel();
  int ActiveItemCount() const { return uiRewardItems->Count(); }

  void SetOpacity(float value) { Need<engine::Group>()->alpha = value; }
  void AnimateFade(float endValue, float duration);
  void SetRewardsColor(const engine::Color& color);  // of which only the brightness counts, and how opaque it is

  // The tile that shows the first thing of a reward.
  RewardTile* GetRewardItem(const RemoteRewardData& reward) const;           // null: there is none yet
  engine::Vec3 GetRewardPosition(const RemoteRewardData& reward) const;      // or where it will be, in the world
  engine::Sequence AnimateItemBounce(const RemoteRewardData& reward) const;  // empty: there is none yet

  // What a bundle holds at the player's last open stage. The same bundle always holds the same; one that has been
  // merged does if its parts were settled.
  static ItemList GetItemsToShow(const RemoteRewardData& data);
  static ItemList GetItemsToGain(const RemoteRewardData& data);
  // Of an empty bundle a silver key, and a line in the log.
  static ItemPtr GetFirstItemToShow(const RemoteRewardData& data);
  static ItemPtr GetFirstItemToGain(const RemoteRewardData& data);

  RECORD(RewardPanel, uiRewardItems, scaleLimit, minRewardScale)

 private:
  ItemList InTheirPlaces(const ItemList& items) const;

  engine::Tween fade;
};
