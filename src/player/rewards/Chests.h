#pragma once
#include <functional>

#include "player/items/Item.h"
#include "player/progress/AdData.h"
#include "player/progress/CustomEventTracker.h"

ENUM(ChestKind, Silver, Mega, Daily, Enchanted, SmallHero, MegaHero);  // a daily one comes with the quests of the day
ENUM(SpendType, Key, Diamond, MetaChestReward, Ad);                    // how a chest was paid

// Chests of one kind that were opened together. Their content is given already, and only has to be shown.
struct OpenedChests {
  ItemList items;  // as Chests::WhatToShow makes them
  ChestKind kind = ChestKind::Silver;
  ContextCategory category = ContextCategory::Null;
  int amount = 0;
};

// A row of the table of chests: how those of a kind are paid and counted. All but the daily ones have one.
struct ChestType {
  ChestKind kind;
  ContextCategory category;  // the reason for which their content is given, unless they were paid in another way
  KeyKind key;
  RewardedType advert;  // opens one; `count` for none
  CustomEventType counted;
  bool severalOnCard;  // for gems; after an opening several are always offered
};

// The chests of the shop and the one way to open them: their contents are drawn first, so that an error in a table
// costs nobody his keys; then they are paid, given and announced.
class Chests {
 public:
  static const ChestType& TypeOf(ChestKind kind);
  static int PriceOf(ChestKind kind, bool several);  // in gems; 0 when they can't be bought
  static int Several(ChestKind kind);                // how many chests "several" are

  static int MegaEpicIn();  // mega chests until an epic piece is sure
  // The same for anything that is sure after so many chests without it; 0: it never is. When the publisher lowers that
  // number below what was opened already, the next chest has it.
  static int SureIn(int openCount, int counter);

  // Each returns false and changes nothing if the player can't pay.
  static bool TryOpenWithKeys(ChestKind kind);  // uses all keys of the kind
  static bool TryBuy(ChestKind kind, bool several, ContextCategory category);
  static bool TryOpenMetaChest();  // opens all that waves have filled, as silver chests
  // Opens one after the advert, whichever screen is open then, and calls `opened` with what is shown of it.
  static bool TryShowAdvert(ChestKind kind, const std::function<void(const ItemList&)>& opened = nullptr);

  // Returns what is shown.
  static ItemList Open(ChestKind kind, int amount, ContextCategory category, SpendType spendType,
                       const std::function<void()>& pay = nullptr);

  // What is shown of many items: the best gear first, then the sums of all others.
  static ItemList WhatToShow(const ItemList& items);

  static inline engine::Static<engine::Event<OpenedChests>> OnOpened;  // the menu shows the chests
};
