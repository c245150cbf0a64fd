#include "menu/inventory/Refund.h"

#include <utility>

#include "base/save/SaveLoadManager.h"
#include "engine/data/Numbers.h"
#include "player/economy/CurrencyData.h"
#include "player/items/ItemKinds.h"

Refund::Stock Refund::Now() {
  Stock stock{.gold = engine::ToInt(Saved<CurrencyData>().gold)};
  for (size_t slot = 0; slot < stock.blueprints.size(); slot++) {
    stock.blueprints[slot] = Saved<GearsData>().blueprints[slot]->amount;
  }
  return stock;
}

void Refund::Begin() { before = Now(); }

void Refund::End() {
  const Stock now = Now();
  due.gold += now.gold - before.gold;
  for (size_t slot = 0; slot < due.blueprints.size(); slot++) {
    due.blueprints[slot] += now.blueprints[slot] - before.blueprints[slot];
  }
}

void Refund::FlyGold(engine::SceneObject* from) { Fly(from, std::exchange(due.gold, 0), {}); }

void Refund::FlyBlueprints(engine::SceneObject* from) { Fly(from, 0, std::exchange(due.blueprints, {})); }

void Refund::Fly(engine::SceneObject* from, int gold, const Blueprints& blueprints) {
  const auto fly = [from](const std::shared_ptr<CountedItem>& item, int amount) {
    item->amount = amount;
    if (amount > 0) item->Flow(from);
  };
  fly(std::make_shared<Currency>(ItemType::Gold, gold), gold);
  for (size_t slot = 0; slot < blueprints.size(); slot++) {
    const auto stack = std::make_shared<Blueprint>();
    stack->slot = static_cast<ItemSlot>(slot);
    fly(stack, blueprints[slot]);
  }
}
