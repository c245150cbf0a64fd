#include <algorithm>

#include "partners/brennet/EventRhythm.h"
#include "player/economy/Sources.h"

namespace sources {
namespace {

// The free track: what its tiers hold in all, spread evenly. Each takes five runs.
Gift Tiers(const Visit& visit) {
  constexpr int kTiers = 30, kRuns = 5;
  const auto rhythm = Source::RhythmOf("battle-pass");
  const int day = std::min((visit.now - rhythm->BeginOf(rhythm->NumberAt(visit.now))).Days(), visit.day);
  const auto tierAfter = [&](int days) { return std::min(days * visit.runsPerDay / kRuns, kTiers); };
  const auto part = [from = tierAfter(day), to = tierAfter(day + 1)](int whole) {
    return whole * to / kTiers - whole * from / kTiers;
  };
  return {.gem = part(20),
          .guardToken = part(3),
          .silverKey = part(6),
          .goldKey = part(2),
          .enchantedKey = part(1),
          .heroSmallKey = part(6),
          .heroMegaKey = part(1)};
}

}  // namespace

Source BattlePass() {
  return {.name = "battle pass",
          .gold = 0.55,
          .gems = 1,
          .opening = {.feature = FeatureType::BATTLEPASS},
          .reason = ContextCategory::BattlePass,
          .take = &Tiers};
}

}  // namespace sources
