#include "player/items/FusePopupData.h"

#include "player/economy/Utils.h"

EndProductData EndProductData::Of(const ::Gear& mainGear, const GearPtr& product) {
  const auto value = [](const ::Gear& gear) {
    return Utils::GetDisplayValue(gear.GetMainStatValue(), gear.HasAttackPower(), false, false);
  };
  EndProductData data;
  data.Gear = product;
  data.EndProductDetails = {
      {product->HasAttackPower() ? "ui_attackPower" : "ui_maxHp", value(mainGear), value(*product)},
      {"ui_maxLevel", static_cast<double>(mainGear.GetMaxLevel()), static_cast<double>(product->GetMaxLevel())}};
  return data;
}
