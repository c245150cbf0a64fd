#include "player/economy/Sources.h"

namespace sources {
namespace {

Gift OfDay(const Visit& visit) {
  Gift gift{.gem = 5, .silverKey = 1};
  if (visit.day == 3) gift.goldKey = 1;
  if (visit.day == 6) gift.heroMegaKey = gift.enchantedKey = 1;
  return gift;
}

}  // namespace

Source FirstWeek() {
  return {.name = "first week",
          .gold = 0.6,
          .gems = 5,
          .days = 7,
          .opening = {.feature = FeatureType::NEWBIE},
          .reason = ContextCategory::NewbieQuest,
          .take = &OfDay};
}

}  // namespace sources
