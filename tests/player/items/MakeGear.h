#pragma once
#include "base/save/SaveLoadManager.h"
#include "player/items/GearsData.h"

inline GearPtr MakeGear(ItemSlot slot, ItemRarity rarity = ItemRarity::Common, int level = 1, int archetype = 0,
                        int subRarity = 0) {
  const auto gear = std::make_shared<Gear>();
  gear->slot = slot;
  gear->rarity = rarity;
  gear->level = level;
  gear->archetypeIndex = archetype;
  gear->subRarity = subRarity;
  return gear;
}

// A piece that the player has found.
inline GearPtr OwnGear(ItemSlot slot, ItemRarity rarity = ItemRarity::Common, int level = 1, int archetype = 0,
                       int subRarity = 0) {
  const GearPtr gear = MakeGear(slot, rarity, level, archetype, subRarity);
  Saved<GearsData>().AddGear(gear, false);
  return gear;
}
