#include "player/items/FusePopupData.h"

#include "base/texts/LanguageManager.h"
#include "player/economy/Utils.h"

EndProductData EndProductData::Of(const ::Gear& mainGear, const GearPtr& product) {
  const auto value = [](const ::Gear& gear) {
    return Utils::GetDisplayValue(gear.GetMainStatValue(), gear.HasAttackPower(), false, false);
  };
  EndProductData data;
  data.Gear = product;
  data.EndProductDetails = {{LanguageManager::GetString(product->HasAttackPower() ? "ui_attackPower" : "ui_maxHp"),
                             value(mainGear), value(*product)},
                            {LanguageManager::GetString("ui_maxLevel"), static_cast<double>(mainGear.GetMaxLevel()),
                             static_cast<double>(product->GetMaxLevel())}};
  return data;
}
