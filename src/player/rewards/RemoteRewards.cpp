#include "player/rewards/RemoteRewards.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>

#include "engine/core/Log.h"
#include "engine/data/Json.h"

namespace {

// Whether a lookup ever finds it: not "15*", "015" or "-15+".
bool IsRow(std::string key) {
  if (key == "default") return true;
  if (key.ends_with('+')) key.pop_back();
  return key == std::to_string(std::max(0, std::atoi(key.c_str())));
}

}  // namespace

const RemoteRewardData& RemoteRewards::Look(const Table& table, int number) {
  if (const RemoteRewardData* found = table.Find(std::to_string(number))) return *found;
  const RemoteRewardData* last = nullptr;
  int lastFrom = -1;
  for (const auto& [key, rewards] : table) {
    int from = 0;
    const char* const end = key.data() + key.size();
    if (!key.ends_with('+') || std::from_chars(key.data(), end - 1, from).ptr != end - 1) continue;
    if (from > number || from <= lastFrom) continue;
    last = &rewards;
    lastFrom = from;
  }
  return last ? *last : table.At("default");
}

void RemoteRewards::CheckConfig() const {
  constexpr int kBosses = 3;
  if (milestoneRewards.Count() < kBosses) throw engine::JsonError("the rewards of some bosses are missing");
  engine::List<Table> tables{levelUpRewards, gameplayRewards, smallChestRewards, megaChestRewards};
  tables.AddAll(milestoneRewards);
  for (const Table& table : tables) {
    if (!table.Has("default")) throw engine::JsonError("a table of rewards has no default");
    for (const auto& [key, rewards] : table) {
      if (!IsRow(key)) engine::Log::Error("a table of rewards never uses its row '{}'", key);
    }
  }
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
