#include "menu/inventory/Refund.h"

#include "base/save/SaveLoadManager.h"
#include "engine/data/Numbers.h"
#include "player/economy/CurrencyData.h"
#include "player/items/ItemKinds.h"

void Refund::Begin() {
  gold = -engine::ToInt(Saved<CurrencyData>().gold);
  for (size_t slot = 0; slot < blueprints.size(); slot++) {
    blueprints[slot] = -Saved<GearsData>().blueprints[slot]->amount;
  }
}

void Refund::End() {
  gold += engine::ToInt(Saved<CurrencyData>().gold);
  for (size_t slot = 0; slot < blueprints.size(); slot++) {
    blueprints[slot] += Saved<GearsData>().blueprints[slot]->amount;
  }
}

void Refund::Fly(engine::SceneObject* from) { Fly(from, gold, blueprints); }

void Refund::Fly(engine::SceneObject* from, int gold, const std::array<int, GearsData::kSlots>& blueprints) {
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
