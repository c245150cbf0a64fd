#pragma once
#include <algorithm>
#include <vector>

#include "engine/core/Memory.h"

namespace engine {

template <class T>
using Ordered = FreeListVector<T*>;  // from free lists: such a list is made several times a frame

// A copy, the lowest `order` first; equal ones stay as they came. What it is copied from is sorted, too, so that the
// next call has nothing to do.
template <class T>
Ordered<T> ByOrder(std::vector<T*>& all) {
  const auto isLower = [](const T* a, const T* b) { return a->order < b->order; };
  if (!std::is_sorted(all.begin(), all.end(), isLower)) std::stable_sort(all.begin(), all.end(), isLower);
  return {all.begin(), all.end()};
}

}  // namespace engine
