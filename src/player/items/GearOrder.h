#pragma once
#include <algorithm>
#include <vector>

#include "player/items/Gear.h"

// Gear as screens list it: by `key`, the least first. Of two pieces that are equal the later one comes first.
template <class Function>
GearList SortedBy(const GearList& gears, Function key) {
  std::vector<GearPtr> sorted(gears.begin(), gears.end());
  std::reverse(sorted.begin(), sorted.end());
  std::stable_sort(sorted.begin(), sorted.end(),
                   [&key](const GearPtr& a, const GearPtr& b) { return key(*a) < key(*b); });
  return GearList(std::move(sorted));
}
