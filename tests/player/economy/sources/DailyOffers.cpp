#include "base/save/SaveLoadManager.h"
#include "menu/shop/DailyOffersData.h"
#include "player/economy/Sources.h"

namespace sources {
namespace {

// The gift alone. Its record gives it by itself.
Gift Take(const Visit&) {
  auto& shop = Saved<DailyOffersData>();
  shop.TryInitialize();
  if (shop.FreeAvailable()) shop.offers[0]->Collect();
  return {};
}

}  // namespace

Source DailyOffers() {
  return {.name = "daily offers",
          .gems = 5,
          .opening = {.feature = FeatureType::DAILYOFFER},
          .reason = ContextCategory::DailyOffer,
          .take = &Take,
          .isBuilt = true};
}

}  // namespace sources
