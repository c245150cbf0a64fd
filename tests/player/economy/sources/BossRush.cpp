#include <map>

#include "player/economy/Sources.h"

namespace sources {
namespace {

// He wins it on two days of three. Each thirty victories open four chests.
Gift Win(const Visit& visit) {
  if (visit.day % 3 == 2) return {};
  const int victory = (visit.day / 3 * 2 + visit.day % 3) % 30 + 1;
  Gift gift{.rune = 20};
  if (victory % 5 == 2) gift = {.heroSmallKey = 1};
  if (victory % 5 == 4) gift = {.silverKey = 1};
  const std::map<int, Gift> chests{{8, {.goldKey = 1}},
                                   {15, {.heroMegaKey = 1}},
                                   {22, {.enchantedKey = 1}},
                                   {30, {.gem = 20, .guardToken = 2, .heroMegaKey = 1}}};
  if (const auto chest = chests.find(victory); chest != chests.end()) gift.Merge(chest->second);
  return gift;
}

}  // namespace

Source BossRush() {
  return {.name = "boss rush",
          .gold = 0.3,
          .gems = 0.6,
          .opening = {.feature = FeatureType::DAILYMODE},
          .reason = ContextCategory::DailyModeNormal,
          .take = &Win};
}

}  // namespace sources
