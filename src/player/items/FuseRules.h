#pragma once
#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "player/items/Gear.h"

// Which pieces can be fused with which. The inventory itself keeps to these rules, whatever the screen offers.
class FuseRules {
 public:
  // Pieces that share a key fit together: it holds slot, archetype, rarity and sub-rarity, but not what is free.
  using Key = uint32_t;
  using Groups = std::unordered_map<Key, std::vector<GearPtr>>;

  static Key GetKey(const Gear& gear, bool requiresSameArchetype, bool requiresSameGrade);
  static Key GetKey(const Gear& gear);  // as its own grade asks for, which must not be the highest
  // The key as a text to be read: "002001003***", with stars for what is free.
  static std::string GetId(const Gear& gear, bool requiresSameArchetype, bool requiresSameGrade);
  static std::string GetId(const Gear& gear);

  static Groups GetFuseableItemDict(const GearList& gearList);  // each piece appears under all four keys
  // Whether there are as many that fit together as are needed, the piece itself included.
  static bool CheckMerge(const Gear& gear, const Groups& groups, int reqMergeCount);
  static bool CanFuseAny(const GearList& gearList);  // jokers only help other pieces
  static void ListInsertOrAdd(int index, const GearPtr& gear, GearList& list);

  // The order in which the fuse screen lists pieces: better first, of two equal ones the later.
  static GearList SortGear(const GearList& gearList);
};
