#include "player/economy/Sources.h"

namespace sources {

Source AdvertMeter() {
  return {.name = "meter of adverts",
          .gems = 2.8,
          .opening = {.runs = 106},
          .reason = ContextCategory::RewardMeter,
          .take = Source::Every(7, {.gem = 20}),
          .needsAdverts = true};
}

}  // namespace sources
