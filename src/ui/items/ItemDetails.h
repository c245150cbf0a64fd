#pragma once
#include <functional>

#include "engine/core/Event.h"
#include "engine/core/Owner.h"
#include "engine/core/Static.h"
#include "player/items/Item.h"

// What a tap on a reward tells beyond its tooltip. Popups of gear and heroes lie above all tiles: their panels say here
// how each kind of item is opened. In a run there is nobody, and the tooltip does.
class ItemDetails {
 public:
  // Raised to show all pieces of this archetype, from slot to slot.
  static inline engine::Static<engine::Event<int>> OnSetInspected;

  using Opener = std::function<void(const ItemPtr&)>;
  static void Set(ItemType type, engine::OwnerRef owner, Opener opener);  // until the owner goes
  static bool Open(const ItemPtr& item);                                  // false: nobody shows details of this item
};
