#include "base/save/SaveLoadManager.h"
#include "menu/shop/RouletteData.h"
#include "player/economy/Sources.h"

namespace sources {
namespace {

// All spins of that kind. The record gives what they bring by itself.
template <RouletteType type, RewardedType attempts>
Gift Spin(const Visit&) {
  auto& roulette = Saved<RouletteData>();
  roulette.TryInitialize();
  while (roulette.NextType() == type && Source::TryFree(attempts)) roulette.OnClaim(type);
  return {};
}

}  // namespace

Source Roulette() {
  return {.name = "roulette",
          .gold = 0.3,
          .opening = {.feature = FeatureType::ROULETTE},
          .reason = ContextCategory::Roulette,
          .take = &Spin<RouletteType::Free, RewardedType::RouletteFree>,
          .isBuilt = true};
}

Source RouletteForAdverts() {
  return {.name = "roulette, adverts",
          .gold = 0.6,
          .gems = 1.2,
          .opening = {.feature = FeatureType::ROULETTE},
          .reason = ContextCategory::Roulette,
          .take = &Spin<RouletteType::Rewarded, RewardedType::RouletteRewarded>,
          .isBuilt = true,
          .needsAdverts = true};
}

}  // namespace sources
