#include "base/save/SaveLoadManager.h"
#include "menu/snitch/SnitchData.h"
#include "player/economy/Sources.h"

namespace sources {
namespace {

Gift Bag(const Visit& visit) {
  if (!Source::TryFree(RewardedType::Snitch)) return {};
  const auto& bags = Saved<SnitchData>().remoteData->rewards;
  return bags[visit.day % bags.Count()];
}

}  // namespace

Source Snitch() {
  return {.name = "snitch",
          .gold = 0.55,
          .gems = 1,
          .opening = {.feature = FeatureType::SNITCH},
          .reason = ContextCategory::Snitch,
          .take = &Bag,
          .isBuilt = true,
          .needsAdverts = true};
}

}  // namespace sources
