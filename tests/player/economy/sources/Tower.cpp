#include "engine/data/ToJson.h"
#include "partners/brennet/EventRhythm.h"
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
          .take =
              [rhythm = Source::RhythmOf("tower")](const Visit& visit) {
                const int number = rhythm->NumberAt(visit.now);
                if (number == rhythm->NumberAt(visit.now.AddDays(-1))) return Gift();
                const auto tower = engine::FromJson<TowerWorth::ConfigData>(rhythm->ConfigOf(number));
                return TowerWorth(tower, Source::LastStage() + 1).Climb();
              },
          .isBuilt = true};
}

}  // namespace sources
