#pragma once
#include <memory>

#include "player/items/Item.h"

// What a reward grants, and what is shown of it before it is revealed. Show and grant the same one: expanding a reward
// again may draw other items.
struct RewardData {
  explicit RewardData(ItemList items) : items(items), itemsQuestionMark(ConvertHiddenToQmark(items)) {}

  ItemList items, itemsQuestionMark;
  const ItemList& GetItemsToShow() const { return itemsQuestionMark; }
  const ItemList& GetItemsToGain() const { return items; }

  // Hidden items of a kind become one question mark with their sum; the list itself stays as it is.
  static ItemList ConvertHiddenToQmark(const ItemList& items);
};
