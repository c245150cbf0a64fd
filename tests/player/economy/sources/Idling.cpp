#include "player/config/RemoteConfigData.h"
#include "player/economy/EconomyFormulas.h"
#include "player/economy/MetaConverter.h"
#include "player/economy/Sources.h"

namespace sources {
namespace {

Gift AfterMinutes(int minutes) { return MetaConverter::GetIdleEarnings(Source::LastStage(), minutes); }

}  // namespace

Source IdleEarnings() {
  return {.name = "idle earnings",
          .gold = 1.8,
          .opening = {.feature = FeatureType::IDLEEARNINGS},
          .reason = ContextCategory::IdleEarnings,
          .take = [](const Visit&) { return AfterMinutes(60 * EconomyFormulas::config().maxEarningsHour); }};
}

// For energy that he has left over.
Source NightGuard() {
  return {.name = "night guard",
          .gold = 1.4,
          .opening = {.feature = FeatureType::IDLEEARNINGS},
          .reason = ContextCategory::NightGuard,
          .take = [](const Visit&) {
            return Source::TryFree(RewardedType::NightguardGem)
                       ? AfterMinutes(EconomyFormulas::config().nightGuardMinutes)
                       : Gift();
          }};
}

}  // namespace sources
