#pragma once
#include <string>
#include <unordered_map>
#include <vector>

#include "player/items/Gear.h"

// Which pieces can be fused with which. The inventory itself keeps to these rules, whatever the screen offers.
class FusePanel {
 public:
  using Groups = std::unordered_map<std::string, std::vector<GearPtr>>;

  // Pieces that share an id fit together: "002001003***" names slot, archetype, rarity and sub-rarity, stars what is
  // free.
  static std::string GetId(const Gear& gear, bool requiresSameArchetype, bool requiresSameGrade);
  static std::string GetId(const Gear& gear);                   // as its own grade asks for
  static Groups GetFuseableItemDict(const GearList& gearList);  // each piece under all four of its ids
  // Whether there are as many that fit together as are needed, the piece itself included.
  static bool CheckMerge(const Gear& gear, const Groups& groups, int reqMergeCount);
  static void ListInsertOrAdd(int index, const GearPtr& gear, GearList& list);

  // The order in which the fuse screen lists pieces: better first, of two equal ones the later.
  static GearList SortGear(const GearList& gearList);
};
