#include "player/rewards/RemoteRewards.h"

const RemoteRewardData& RemoteRewards::Look(const Table& table, int number) {
  if (const RemoteRewardData* found = table.Find(std::to_string(number))) return *found;
  return table.At("default");
}

const RemoteRewardData& RemoteRewards::GetLevelupRewards(int level) const { return Look(levelUpRewards, level); }
const RemoteRewardData& RemoteRewards::GetMilestoneRewards(int stage, int bossId) const {
  return Look(milestoneRewards[bossId], stage + 1);
}
const RemoteRewardData& RemoteRewards::GetGameplayRewards(int attempt) const { return Look(gameplayRewards, attempt); }
const RemoteRewardData& RemoteRewards::GetSmallChestRewards(int chestCount) const {
  return Look(smallChestRewards, chestCount + 1);
}
const RemoteRewardData& RemoteRewards::GetMegaChestRewards(int stage) const {
  return Look(megaChestRewards, stage + 1);
}
