#include "engine/data/ToJson.h"
#include "menu/races/RaceConfig.h"
#include "player/economy/Sources.h"

namespace sources {

// All its chests.
Source SharedGoal() {
  return {.name = "shared goal",
          .gold = 0.25,
          .opening = {.stage = 9},
          .reason = ContextCategory::EventCollaborate,
          .take = Source::EachTime("shared-goal",
                                   [](const engine::Json& config) {
                                     const auto goal = engine::FromJson<CollaborateConfigData>(config);
                                     Gift won = goal.joinReward.Copy();
                                     for (const auto& each : goal.milestones) won.Merge(each.reward);
                                     return won;
                                   }),
          .isBuilt = true};
}

}  // namespace sources
