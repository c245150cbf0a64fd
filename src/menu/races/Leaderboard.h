#pragma once
#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/content/AssetRef.h"
#include "engine/core/List.h"

// A row of an event's board.
struct LeaderboardPlacement {
  std::string name;
  int collectableCount = 0;
  bool isPlayer = false;
};

// Who has collected how much, the best first. Place, prize and rows all come from one.
struct Leaderboard {
  std::vector<LeaderboardPlacement> placements;

  int PlayerIndex() const {  // from 0; -1: he isn't on it
    const auto player = std::ranges::find_if(placements, &LeaderboardPlacement::isPlayer);
    return player == placements.end() ? -1 : static_cast<int>(player - placements.begin());
  }
  int PlayerCount() const {  // what the player has collected
    const int index = PlayerIndex();
    return index < 0 ? 0 : placements[static_cast<size_t>(index)].collectableCount;
  }
  int64_t Total() const {  // of all together
    int64_t total = 0;
    for (const LeaderboardPlacement& each : placements) total += each.collectableCount;
    return total;
  }
};

// Pictures that count by place: the last one holds for all further places.
inline const engine::AssetRef& PictureOf(int place, const engine::List<engine::AssetRef>& sprites) {
  return sprites[std::clamp(place, 0, sprites.Count() - 1)];
}
