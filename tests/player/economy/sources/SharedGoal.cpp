#include "player/economy/Sources.h"

namespace sources {

Source SharedGoal() {
  return {.name = "shared goal",
          .gold = 0.25,
          .gems = 0.6,
          .opening = {.stage = 9},
          .reason = ContextCategory::EventCollaborate,
          .take = Source::EachTime("shared-goal", {.gem = 5, .guardToken = 1, .silverKey = 1, .heroSmallKey = 2})};
}

}  // namespace sources
