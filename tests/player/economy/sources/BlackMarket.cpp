#include "engine/data/ToJson.h"
#include "partners/brennet/EventRhythm.h"
#include "player/economy/Sources.h"
#include "player/offers/BlackMarketData.h"

namespace sources {
namespace {

// The market opens on the first day of its event. He takes what is free each time when other deals have come.
Gift Take(const Visit& visit) {
  const auto rhythm = Source::RhythmOf("black-market");
  const int number = rhythm->NumberAt(visit.now);
  const auto market = engine::FromJson<RemoteBlackMarketData>(rhythm->ConfigOf(number));
  Gift all;
  if ((visit.now - rhythm->BeginOf(number)).TotalSeconds() > market.DurationSeconds) return all;
  for (const BlackMarketItemData& each : market.Offers) {
    if (each.purchaseType == PurchaseType::Free)
      all.Merge(Source::ContentOf(each.products[visit.day % each.products.Count()]));
  }
  return all;
}

}  // namespace

Source BlackMarket() {
  return {.name = "black market",
          .gold = 0.05,
          .opening = {.feature = FeatureType::BLACKMARKET},
          .reason = ContextCategory::BlackMarket,
          .take = &Take,
          .isBuilt = true};
}

}  // namespace sources
