#include "engine/data/ToJson.h"
#include "menu/races/RaceConfig.h"
#include "player/economy/Sources.h"

namespace sources {

// The place of who plays eight runs a day, as FairRaceTest has it.
Source Tournament() {
  constexpr int kPlace = 6;
  return {.name = "tournament",
          .gold = 0.1,
          .gems = 0.8,
          .opening = {.stage = 9},
          .reason = ContextCategory::EventTournament,
          .take = Source::EachTime("tournament",
                                   [](const engine::Json& config) {
                                     const auto race = engine::FromJson<TournamentConfigData>(config);
                                     Gift won = race.joinReward.Copy();
                                     won.Merge(race.placementRewards[kPlace - 1]);
                                     return won;
                                   }),
          .isBuilt = true};
}

}  // namespace sources
