#pragma once
#include <string>

#include "engine/data/Record.h"
#include "player/rewards/RemoteRewardData.h"

// Tables of rewards by a number: "30" is for that one, "30+" from there on, "default" for all others. What a lookup
// returns is the configuration's own: copy it before changing it.
class RemoteRewards {
 public:
  const RemoteRewardData& GetLevelupRewards(int level) const;
  const RemoteRewardData& GetMilestoneRewards(int stage, int bossId) const;
  const RemoteRewardData& GetGameplayRewards(int attempt) const;
  const RemoteRewardData& GetSmallChestRewards(int chestCount) const;
  const RemoteRewardData& GetMegaChestRewards(int stage) const;
  void CheckConfig() const;  // throws when a table has no default

 private:
  using Table = engine::Map<std::string, RemoteRewardData>;
  static const RemoteRewardData& Look(const Table& table, int number);

  Table levelUpRewards;
  engine::List<Table> milestoneRewards;  // one for each boss of a stage
  Table gameplayRewards, smallChestRewards, megaChestRewards;

  RECORD(RemoteRewards, levelUpRewards, milestoneRewards, gameplayRewards, smallChestRewards, megaChestRewards)
};
