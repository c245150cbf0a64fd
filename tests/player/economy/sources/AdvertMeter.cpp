#include "base/save/SaveLoadManager.h"
#include "player/economy/Sources.h"
#include "player/offers/OffersData.h"

namespace sources {
namespace {

// It comes once a week, and he watches until he has all.
Gift WinAll(const Visit& visit) {
  constexpr int kWeek = 7;
  const auto offer = Saved<OffersData>().GetOfferDataFromGroupId(OfferData::kRewardMeter);
  Gift all;
  if (!offer || visit.day % kWeek != kWeek - 1) return all;
  for (const RewardedMeterReward& each : offer->Settings().RewardedMeterRewards) all.Merge(each.reward);
  return all;
}

}  // namespace

Source AdvertMeter() {
  return {.name = "meter of adverts",
          .gems = 2.8,
          .opening = {.runs = 106},
          .reason = ContextCategory::RewardMeter,
          .take = &WinAll,
          .isBuilt = true,
          .needsAdverts = true};
}

}  // namespace sources
