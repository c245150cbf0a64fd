#pragma once
#include <algorithm>
#include <cstdint>
#include <span>
#include <utility>
#include <vector>

#include "engine/core/Math.h"
#include "engine/core/Memory.h"

namespace engine {

// Finds which of many upright rectangles overlap, whatever their sizes. The order is the same in every run.
class AreaGrid {
 public:
  struct Area {
    Vec2 low, high;
    uint32_t layer = 1, met = ~0u;  // bits: its own layer, and the layers that it meets
    bool HasPlace() const { return low.x < high.x && low.y < high.y; }  // false for NaN
    bool Meets(const Area& o) const {
      return (low.x < o.high.x) & (low.y < o.high.y) & (o.low.x < high.x) & (o.low.y < high.y);
    }
  };

  // Calls `each(i, j)` once for every two that overlap and whose layers meet. Empty areas and those without a place
  // meet nobody.
  template <class Each>
  void ForPairs(std::span<const Area> areas, Each&& each) {
    Sort(areas);
    // Most answers are no, and none can be foretold: the search notes every pair and counts those that overlap, without
    // a branch, and tells of them from time to time.
    found.resize(entries.size());
    size_t count = 0;
    const auto tell = [&] {
      for (size_t i = 0; i < count; i++) each(found[i].first, found[i].second);
      count = 0;
    };
    for (size_t bucket = 0; bucket + 1 < starts.size(); bucket++) {
      const uint32_t start = starts[bucket], end = starts[bucket + 1];
      for (uint32_t i = end; i > start + 1; i--) {
        Entry &own = entries[i - 2], &next = entries[i - 1];
        if (own.area.layer == next.area.layer) own.lastOfLayer = next.lastOfLayer;
      }
      for (uint32_t i = start; i < end; i++) {
        const Entry& a = entries[i];
        if (count + end - i > found.size()) tell();
        for (uint32_t j = i + 1; j < end; j++) {
          const Entry& b = entries[j];
          if (!(a.area.met & b.area.layer)) {
            j = b.lastOfLayer;
            continue;
          }
          // Two that share several cells meet in the first of them.
          found[count] = {a.index, b.index};
          count += a.area.Meets(b.area) & (a.cell == b.cell) & !(a.later & b.later);
        }
      }
    }
    tell();
    for (size_t i = 0; i < wide.size(); i++) {
      const Area& area = areas[wide[i]];
      for (uint32_t other = 0; other < areas.size(); other++) {
        if (!(area.met & areas[other].layer) || !area.Meets(areas[other]) || !areas[other].HasPlace()) continue;
        const auto known = std::lower_bound(wide.begin(), wide.end(), other);
        if (known == wide.end() || *known != other || other > wide[i]) each(wide[i], other);
      }
    }
  }

 private:
  // A cell that an area covers.
  struct Visit {
    uint32_t index;   // of the area
    uint32_t cell;    // equal for cells 65,536 apart, but areas that far apart can't overlap
    uint32_t later;   // a bit each: it isn't in the area's first column, first row
    uint32_t bucket;  // several cells may share one
  };
  struct Entry {
    Area area;
    uint32_t index, cell, later;
    uint32_t lastOfLayer;  // in the same bucket, which is sorted by layers
  };
  void Sort(std::span<const Area> areas);
  void SortByLayers(std::span<const Area> areas);

  FreeListVector<uint32_t> order;   // of the areas, by layers
  FreeListVector<Visit> visits;     // in the order of the layers
  FreeListVector<Entry> entries;    // the visits by bucket
  FreeListVector<uint32_t> starts;  // where each bucket begins, and the end of the last
  FreeListVector<std::pair<uint32_t, uint32_t>> found;
  FreeListVector<uint32_t> wide;  // large areas, which are compared with all others
};

}  // namespace engine
