#include "player/economy/Sources.h"

namespace sources {

Source StepOffers() {
  return {.name = "step offers",
          .gold = 0.05,
          .opening = {.runs = 98},
          .reason = ContextCategory::EndlessReward,
          .take = Source::Every(5, {.silverKey = 1, .rune = 20})};
}

}  // namespace sources
