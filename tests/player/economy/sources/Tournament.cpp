#include "player/economy/Sources.h"

namespace sources {

// A middle place.
Source Tournament() {
  return {.name = "tournament",
          .gold = 0.1,
          .gems = 0.8,
          .opening = {.stage = 9},
          .reason = ContextCategory::EventTournament,
          .take = Source::EachTime("tournament", {.gem = 8, .silverKey = 3})};
}

}  // namespace sources
