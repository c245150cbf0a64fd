#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

#include "engine/core/Memory.h"

namespace engine {

// Finds what belongs to one owner among thousands without looking at the others. Each item carries its own place in
// here, so that coming and going costs no memory.
template <class Item>
class ByOwner {
 public:
  struct Place {
    const void* owner = nullptr;
    Item* next = nullptr;
    Item** link = nullptr;  // the pointer that leads to the item
  };

  explicit ByOwner(Place Item::* place) : place(place) {}

  void Add(Item& item, const void* owner) {
    Remove(item);
    if (!owner) return;
    Item*& first = rows[RowOf(owner)];
    item.*place = {owner, first, &first};
    if (first) (first->*place).link = &(item.*place).next;
    first = &item;
  }

  void Remove(Item& item) {
    Place& own = item.*place;
    if (!own.owner) return;
    *own.link = own.next;
    if (own.next) (own.next->*place).link = own.link;
    own = {};
  }

  using Items = FreeListVector<Item*>;
  Items Of(const void* owner) const {  // in the order of their adding
    Items found;
    for (Item* each = rows[RowOf(owner)]; each; each = (each->*place).next) {
      if ((each->*place).owner == owner) found.push_back(each);
    }
    std::reverse(found.begin(), found.end());
    return found;
  }

 private:
  static size_t RowOf(const void* owner) {
    return (reinterpret_cast<uintptr_t>(owner) * 0x9E3779B97F4A7C15) >> 52;  // the upper 12 bits
  }

  Place Item::* place;
  std::array<Item*, 4096> rows{};
};

}  // namespace engine
