#pragma once
#include "engine/ui/Rect.h"
#include "menu/shell/DropDownMenu.h"
#include "player/items/Item.h"

// The bag: drops down from its button and shows the player's tokens, runes and hero shards. Its own buttons are of the
// category TOKENINVENTORY.
class TokenInventory final : public DropDownMenu {
 public:
  engine::Ref<engine::Rect> items;

  void Open() override;
  RECORD_OF(TokenInventory, DropDownMenu, items)

 private:
  static ItemList GetItems();
};
