#include "player/economy/Sources.h"

namespace sources {

Source BlackMarket() {
  return {.name = "black market",
          .gold = 0.05,
          .opening = {.feature = FeatureType::BLACKMARKET},
          .reason = ContextCategory::BlackMarket,
          .take = Source::EachTime("black-market", {.silverKey = 1, .rune = 20})};
}

}  // namespace sources
