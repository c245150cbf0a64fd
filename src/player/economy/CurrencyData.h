#pragma once
#include <string>

#include "base/save/Savable.h"
#include "player/items/ItemKinds.h"

using KeyList = engine::List<std::shared_ptr<ItemKey>>;

// The player's gems, gold, runes and keys. Every change names its reason.
class CurrencyData : public Savable {
 public:
  float gem = 0, gold = 0, runes = 0;
  int megaChestCounter = 0;
  bool firstGemPurchased = false;    // the gems of the first purchase were doubled
  bool hasPremiumMaxEnergy = false;  // true: more energy fits in; changed by SetHasPremiumMaxEnergy
  KeyList silverKeys = KeyList::New(), goldKeys = KeyList::New(), enchantedKeys = KeyList::New(),
          heroSmallKeys = KeyList::New(), heroMegaKeys = KeyList::New();

  void GainGold(ContextCategory category, int amount);
  void GainGem(ContextCategory category, int amount);
  void GainRune(ContextCategory category, int amount);
  // The balance may become negative; the functions with Try below check it.
  void SpendGold(ContextCategory category, int amount);
  void SpendGem(ContextCategory category, int amount);
  void SpendRunes(ContextCategory category, int amount);
  bool TrySpendGold(ContextCategory category, int amount);
  bool TrySpendGem(ContextCategory category, int amount);
  bool TrySpendGoldAndRunes(ContextCategory category, int goldAmount, int runeAmount);

  void GainKey(ContextCategory category, std::shared_ptr<ItemKey> key);
  KeyList TrySpendKeys(ContextCategory category, int type);  // spends all keys of that type
  int GetKeyCount(int type) { return CountKeys(*KeysOf(type)); }
  static int CountKeys(const KeyList& keys);         // an entry may hold several
  static void DropOddKeys(KeyList& keys, int type);  // keys that only a damaged save can hold

  void SetHasPremiumMaxEnergy(bool value);
  void OnEveryLoad() override;  // drops what is no key and no balance
  static void InvokeNotEnough(ItemType type);

  static inline engine::Static<engine::Event<ItemType>> OnNotEnough;
  static inline engine::Static<engine::Event<int>> OnGoldGained, OnGoldSpent, OnRuneGained, OnRuneSpent, OnGemGained,
      OnGemSpent;
  static inline engine::Static<engine::Event<int>> OnKeyGained;  // the kind of key

 private:
  KeyList* KeysOf(int type);  // null for a kind that there isn't

  RECORD(CurrencyData, gem, gold, runes, megaChestCounter, firstGemPurchased, hasPremiumMaxEnergy, silverKeys, goldKeys,
         enchantedKeys, heroSmallKeys, heroMegaKeys)
};
