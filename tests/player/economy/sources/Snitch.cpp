#include <iterator>

#include "player/economy/Sources.h"

namespace sources {
namespace {

Gift Bag(const Visit& visit) {
  if (!Source::TryFree(RewardedType::Snitch)) return {};
  const Gift bag[]{{.gem = 5}, {.silverKey = 1}, {.rune = 30}, {.guardToken = 1}, {.heroSmallKey = 2}};
  return bag[static_cast<size_t>(visit.day) % std::size(bag)];
}

}  // namespace

Source Snitch() {
  return {.name = "snitch",
          .gold = 0.55,
          .gems = 1,
          .opening = {.feature = FeatureType::SNITCH},
          .reason = ContextCategory::Snitch,
          .take = &Bag,
          .needsAdverts = true};
}

}  // namespace sources
