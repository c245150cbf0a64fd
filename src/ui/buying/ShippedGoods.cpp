#include "ui/buying/ShippedGoods.h"

#include <fmt/format.h>

#include <algorithm>

#include "partners/BrennetBillingService.h"
#include "player/economy/MetaConverter.h"
#include "player/rewards/IBaseIAPProduct.h"
#include "player/rewards/RewardData.h"
#include "ui/buying/CurrencyShopItem.h"
#include "ui/buying/IapManager.h"

ShippedGoods::ShippedGoods() {
  for (const auto& each : orvell::BrennetBillingService::Shipped()) {
    products.push_back(each);
    if (each->GetProperties() && each->GetProperties().Has("store")) gemPacks.push_back(each);
  }
  std::ranges::stable_sort(gemPacks, {}, [](const Product& each) { return each->GetReferencePrice(); });
}

ShippedGoods::Product ShippedGoods::Find(const std::string& id) const {
  const auto found = std::ranges::find(products, id, [](const Product& each) { return each->GetId(); });
  return found == products.end() ? nullptr : *found;
}

double ShippedGoods::GemsForADollar(const IBaseIAPProduct& gemPack) {
  return CurrencyShopItem::GemsIn(gemPack) / static_cast<double>(gemPack.GetReferencePrice());
}

double ShippedGoods::PriceSingly(const IBaseIAPProduct& product, int stage) const {
  const RewardData held = IapManager::ContentOf(product, stage);
  const double gemsForADollar = gemPacks.empty() ? 0 : GemsForADollar(*gemPacks[0]);
  return MetaConverter::ConvertItemsToGem(held.GetItemsToGain(), stage + 1) / gemsForADollar;
}

double ShippedGoods::WorthOf(const IBaseIAPProduct& product, int stage) const {
  return 100 * PriceSingly(product, stage) / product.GetReferencePrice();
}

std::string ShippedGoods::FaultOf(double told, double real) {
  constexpr double kLeast = 0.9, kMost = 1.005;  // half a percent is lost in rounding
  const bool isTrue = told <= 0 || (told >= kLeast * real && told <= kMost * real);
  return isTrue ? "" : fmt::format("it says {:.2f}, and should say {:.2f}", told, real);
}
