#include "player/economy/EconomyFormulas.h"
#include "player/economy/Sources.h"

namespace sources {
namespace {

Gift Spin(const Visit&) {
  const Gift prizes[]{{.silverKey = 1},  {.gem = 2},     {.rune = 20},       {.heroSmallKey = 1},
                      {.guardToken = 1}, {.goldKey = 1}, {.enchantedKey = 1}};
  return prizes[EconomyFormulas::GetIndexFromWeightArray({30, 25, 25, 10, 6, 3, 1})];
}

}  // namespace

Source Roulette() {
  return {.name = "roulette",
          .gold = 0.3,
          .gems = 0.6,
          .opening = {.feature = FeatureType::ROULETTE},
          .reason = ContextCategory::Roulette,
          .take = &Spin};
}

Source RouletteForAdverts() {
  return {.name = "roulette, adverts",
          .gold = 0.6,
          .gems = 1.2,
          .opening = {.feature = FeatureType::ROULETTE},
          .reason = ContextCategory::Roulette,
          .take =
              [](const Visit& visit) {
                Gift both = Spin(visit);
                both.Merge(Spin(visit));
                return both;
              },
          .needsAdverts = true};
}

}  // namespace sources
