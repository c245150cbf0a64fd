#pragma once
#include "player/items/Item.h"

// What gems are exchanged for. Configurations name it, or give its number.
ENUM(ConvertableItemType, energy, gem, gold, blueprint, gear, experience, rerollToken, reviveToken, guardToken,
     silverKey, goldKey, enchantedKey, rune, smallHeroKey, megaHeroKey, apprenticeShard, adeptShard, masterShard);

// Something for sale, with its price in gems.
struct ConvertableItemData {
  ConvertableItemType key = ConvertableItemType::energy;
  int gemPrice = 0;
  int val = 0;            // how many; of gear its rarity
  bool isAttack = false;  // true: the blueprint is for gear that raises attack, else health

  int GetGemPrice() const { return gemPrice; }
  int GetGoldPrice(int stageIndex) const;  // in place of the gems
  ItemPtr GetItem() const;                 // what is random in it is drawn now

  // What it costs in gems at a stage, counted from 1, and how many one gets for so many gems. Whole parts.
  int GetWorth(int stage) const;
  static int FromGems(ConvertableItemType key, int gems, int stage);
};
