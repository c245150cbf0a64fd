#include "menu/market/MarketCheck.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/data/ToJson.h"
#include "partners/brennet/EventRhythm.h"
#include "player/offers/BlackMarketData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/rewards/IBaseIAPProduct.h"
#include "ui/buying/ShippedGoods.h"

using brennet::EventRhythm;

namespace {

constexpr int kLeastProducts = 3;

struct Check {
  std::vector<std::string> faults;
  const ShippedGoods goods;
  const int stage = FeatureUnlockData::GetFeatureUnlockStage(FeatureType::BLACKMARKET);  // from 1

  void CheckMarket(const std::string& place, const RemoteBlackMarketData& market) {
    const auto has = [&market](PurchaseType type) {
      return std::ranges::any_of(market.Offers, [type](const auto& each) { return each.purchaseType == type; });
    };
    if (!has(PurchaseType::Free)) faults.push_back(place + ": nothing is free");
    if (!has(PurchaseType::RewardedAd)) faults.push_back(place + ": nothing costs an advert");
    for (int i = 0; i < market.Offers.Count(); i++)
      CheckDeal(fmt::format("{}: deal {}", place, i + 1), market.Offers[i]);
  }

  void CheckDeal(const std::string& place, const BlackMarketItemData& deal) {
    if (!deal.IsSound()) return faults.push_back(place + ": nobody can take it");
    if (deal.products.Count() < kLeastProducts) faults.push_back(place + ": it is too often the same");
    for (const std::string& id : deal.products) {
      const auto product = goods.Find(id);
      if (!product) {
        faults.push_back(fmt::format("{}: services/store has no '{}'", place, id));
      } else if (deal.purchaseType == PurchaseType::Paid) {
        CheckBadge(place + ": " + id, *product, deal.valueRatio);
      }
    }
  }

  void CheckBadge(const std::string& place, const IBaseIAPProduct& product, int told) {
    if (product.GetReferencePrice() <= 0) return faults.push_back(place + ": it has no price");
    constexpr int kWhole = 100;  // the badge tells what it has more than that
    const std::string fault = ShippedGoods::FaultOf(told > 0 ? kWhole + told : 0, goods.WorthOf(product, stage - 1));
    if (!fault.empty()) faults.push_back(fmt::format("{}: {}", place, fault));
  }
};

}  // namespace

std::vector<std::string> CheckMarket() {
  Check check;
  for (const auto& [path, rhythm] : EventRhythm::AllOf(CalendarEvent::blackMarket)) {
    for (int i = 0; i < rhythm->CountTurns(); i++) {
      check.CheckMarket(path, engine::FromJson<RemoteBlackMarketData>(rhythm->ConfigOf(i)));
    }
  }
  return std::move(check.faults);
}
