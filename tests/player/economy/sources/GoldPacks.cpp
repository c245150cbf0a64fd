#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "player/economy/MetaConverter.h"
#include "player/economy/Sources.h"
#include "player/progress/CustomEventTracker.h"

namespace sources {
namespace {

Gift SmallestPack(RewardedType type) {
  if (!Source::TryFree(type)) return {};
  CustomEventTracker::GainProgress(CustomEventType::ClaimGoldXTimes, 1);
  const auto price = static_cast<float>(orvell::OrvellFramework::Settings().storeGold1GemPrice);
  return {.gold = static_cast<int>(MetaConverter::ConvertGemToGold(price, Source::LastStage() + 1)),
          .ignoreScale = true};
}

}  // namespace

Source FreeGoldPack() {
  return {.name = "free gold pack",
          .gold = 0.45,
          .opening = {.stage = 2},
          .reason = ContextCategory::GoldPackFree,
          .take = [](const Visit&) { return SmallestPack(RewardedType::GoldFree); },
          .isBuilt = true};
}

Source GoldPackForAdvert() {
  return {.name = "gold pack, advert",
          .gold = 0.45,
          .opening = {.stage = 2},
          .reason = ContextCategory::RewardedAd,
          .take = [](const Visit&) { return SmallestPack(RewardedType::Gold); },
          .isBuilt = true,
          .needsAdverts = true};
}

}  // namespace sources
