#include "menu/hall/RecordChanges.h"

#include <utility>

#include "base/texts/LanguageManager.h"
#include "player/economy/CurrencyData.h"
#include "player/heroes/Hero.h"
#include "player/items/GearsData.h"

COMPONENT(RecordChanges);

namespace {

// Calls the function for everything that may change what such a screen shows.
template <class Function>
void ForEachEvent(Function function) {
  const auto each = [&function](auto&... events) { (function(*events), ...); };
  each(GearsData::OnItemEquipped, GearsData::OnItemUnequipped, GearsData::OnGearAdded, GearsData::OnGearRemoved,
       GearsData::OnGearUpgraded, GearsData::OnGearDowngraded, GearsData::OnGearSalvaged, GearsData::OnMaterialGained,
       GearsData::OnMaterialSpent, GearsData::OnJokerGained, GearsData::OnJokerSpent);
  each(CurrencyData::OnGoldGained, CurrencyData::OnGoldSpent, CurrencyData::OnRuneGained, CurrencyData::OnRuneSpent,
       CurrencyData::OnGemGained, CurrencyData::OnGemSpent);
  each(Hero::OnHeroSelected, Hero::OnShardGained, Hero::OnShardSpent, Hero::OnLevelUp, Hero::OnStarUp, Hero::OnUnlock,
       Hero::OnSalvage);
  each(LanguageManager::OnLanguageChange);
}

}  // namespace

void RecordChanges::OnEnable() {
  ForEachEvent([this](auto& event) { event.Add(this, [this](const auto&...) { Mark(); }); });
  Mark();
}

void RecordChanges::OnDisable() {
  ForEachEvent([this](auto& event) { event.RemoveAll(this); });
}

void RecordChanges::LateUpdate() {
  if (isMarked) RefreshNow();
}

void RecordChanges::RefreshNow() {
  isMarked = false;
  OnRefresh();
}
