#include "ui/buying/ShippedGoods.h"

#include <algorithm>

#include "partners/BrennetBillingService.h"
#include "player/economy/MetaConverter.h"
#include "player/rewards/IBaseIAPProduct.h"
#include "player/rewards/RewardData.h"
#include "ui/buying/CurrencyShopItem.h"
#include "ui/buying/IapManager.h"

ShippedGoods::ShippedGoods() {
  const IBaseIAPProduct* smallest = nullptr;
  for (const auto& each : orvell::BrennetBillingService::Shipped()) {
    products.push_back(each);
    const bool isPack = each->GetProperties() && each->GetProperties().Has("store");
    if (isPack && (!smallest || each->GetReferencePrice() < smallest->GetReferencePrice())) smallest = each.get();
  }
  if (smallest)
    gemsForADollar = CurrencyShopItem::GemsIn(*smallest) / static_cast<double>(smallest->GetReferencePrice());
}

std::shared_ptr<const IBaseIAPProduct> ShippedGoods::Find(const std::string& id) const {
  const auto found = std::ranges::find(products, id, [](const auto& each) { return each->GetId(); });
  return found == products.end() ? nullptr : *found;
}

double ShippedGoods::PriceSingly(const IBaseIAPProduct& product, int stage) const {
  const RewardData held = IapManager::ContentOf(product, stage);
  return MetaConverter::ConvertItemsToGem(held.GetItemsToGain(), stage + 1) / gemsForADollar;
}
