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
  // All pieces of that kind of gear are to be looked at, from slot to slot.
  static inline engine::Static<engine::Event<int>> OnSetInspected;

  using Opener = std::function<void(const ItemPtr&)>;
  static void Set(ItemType type, engine::OwnerRef owner, Opener opener);  // until its owner goes
  static bool Open(const ItemPtr& item);                                  // false: nobody knows more
};
