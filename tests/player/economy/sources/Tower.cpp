#include "engine/data/ToJson.h"
#include "player/economy/Sources.h"
#include "player/economy/sources/TowerWorth.h"

namespace sources {

// The first climb, which is free: he goes home at the best moment.
Source Tower() {
  return {.name = "tower",
          .gold = 0.05,
          .gems = 0.3,
          .opening = {.stage = 9},
          .reason = ContextCategory::EventTowerOfFortune,
          .take = Source::EachTime("tower",
                                   [](const engine::Json& config) {
                                     const auto tower = engine::FromJson<TowerWorth::ConfigData>(config);
                                     return TowerWorth(tower, Source::LastStage() + 1).Climb();
                                   }),
          .isBuilt = true};
}

}  // namespace sources
