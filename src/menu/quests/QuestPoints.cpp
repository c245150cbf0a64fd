#include "menu/quests/QuestPoints.h"

#include <algorithm>

#include "engine/data/Numbers.h"
#include "player/items/ItemKinds.h"
#include "player/progress/ConvertedPlayerData.h"

void QuestPoints::OnEveryLoad() {
  Savable::OnEveryLoad();
  _xpAmount = std::max(_xpAmount, 0);
  _lastClaimedChest = std::max(_lastClaimedChest, -1);
  EventProgressXp::OnGained->Remove(this, &QuestPoints::OnGained);
  EventProgressXp::OnGained->Add(this, &QuestPoints::OnGained);
}

void QuestPoints::OnGained(ProgressXpType type, int amount) {
  if (type == kind) GainProgress(amount);
}

void QuestPoints::GainProgress(int amount) {
  _xpAmount = engine::LimitedSum(_xpAmount, amount);
  SetDirty();
}

RewardData QuestPoints::GetChestRewards(int index) const { return GetProgressRewards()[index].rewards.GetRewardData(); }

bool QuestPoints::CanClaimChest(int index) const {
  const Chests chests = GetProgressRewards();
  return index == _lastClaimedChest + 1 && index < chests.Count() && _xpAmount >= chests[index].count;
}

ItemList QuestPoints::ClaimChest(int index) {
  if (!CanClaimChest(index)) return nullptr;
  const ItemList items = GetChestRewards(index).GetItemsToGain();
  _lastClaimedChest = index;
  SetDirty();
  ConvertedPlayerData::CollectRewards(reason, items, true);
  return items;
}
