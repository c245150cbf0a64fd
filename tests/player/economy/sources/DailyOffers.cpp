#include "player/economy/Sources.h"

namespace sources {

Source DailyOffers() {
  return {.name = "daily offers",
          .gems = 1,
          .opening = {.feature = FeatureType::DAILYOFFER},
          .reason = ContextCategory::DailyOffer,
          .take = Source::Every(1, {.gem = 1})};
}

}  // namespace sources
