#include "player/economy/Sources.h"

namespace sources {

// The first climb.
Source Tower() {
  return {.name = "tower",
          .gold = 0.05,
          .gems = 0.3,
          .opening = {.stage = 9},
          .reason = ContextCategory::EventTowerOfFortune,
          .take = Source::EachTime("tower", {.gem = 3, .silverKey = 2, .heroSmallKey = 1})};
}

}  // namespace sources
