#include "engine/data/ToJson.h"
#include "partners/brennet/EventRhythm.h"
#include "player/economy/Sources.h"
#include "player/offers/EndlessRewardData.h"

namespace sources {
namespace {

// One of the two begins on every fifth day. He pays nothing, so that he gets the cards up to the first that costs
// money.
template <PurchaseType taken>
Gift Take(const Visit& visit) {
  Gift all;
  for (const char* event : {"step-offer-1", "step-offer-2"}) {
    const auto rhythm = Source::RhythmOf(event);
    const int number = rhythm->NumberAt(visit.now);
    if (number == rhythm->NumberAt(visit.now.AddDays(-1))) continue;
    for (const auto& card : engine::FromJson<RemoteEndlessRewardData>(rhythm->ConfigOf(number)).Offers) {
      if (card.purchaseType == PurchaseType::Paid) break;
      if (card.purchaseType == taken) all.Merge(Source::ContentOf(card.productId));
    }
  }
  return all;
}

}  // namespace

Source StepOffers() {
  return {.name = "step offers",
          .gold = 0.05,
          .opening = {.runs = 98},
          .reason = ContextCategory::EndlessReward,
          .take = &Take<PurchaseType::Free>,
          .isBuilt = true};
}

// The second card: a hero's key, tokens, some energy.
Source StepOffersForAdverts() {
  return {.name = "step offers, adverts",
          .opening = {.runs = 98},
          .reason = ContextCategory::EndlessReward,
          .take = &Take<PurchaseType::RewardedAd>,
          .isBuilt = true,
          .needsAdverts = true};
}

}  // namespace sources
