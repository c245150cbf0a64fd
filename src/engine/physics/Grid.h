#pragma once
#include <algorithm>
#include <cstdint>
#include <vector>

#include "engine/core/Math.h"

namespace engine {

// Finds which of many upright rectangles overlap, whatever their sizes. The order is the same in every run.
class Grid {
 public:
  struct Area {
    Vec2 low, high;
    uint32_t layer = 1, met = ~0u;  // a bit each: its own, and those it meets
    // All four at once: most answers are no, and none can be foretold.
    bool Meets(const Area& o) const {
      return (low.x < o.high.x) & (low.y < o.high.y) & (o.low.x < high.x) & (o.low.y < high.y);
    }
  };

  // Calls `each(i, j)` once for every two that overlap and whose layers meet. Empty areas and those without a place
  // meet nobody.
  template <class Each>
  void ForPairs(const std::vector<Area>& areas, Each&& each) {
    Sort(areas);
    for (size_t bucket = 0; bucket + 1 < starts.size(); bucket++) {
      const uint32_t start = starts[bucket], end = starts[bucket + 1];
      for (uint32_t i = end; i > start + 1; i--) {
        Entry &own = entries[i - 2], &next = entries[i - 1];
        if (own.area.layer == next.area.layer) own.lastOfLayer = next.lastOfLayer;
      }
      for (uint32_t i = start; i < end; i++) {
        const Entry& a = entries[i];
        for (uint32_t j = i + 1; j < end; j++) {
          const Entry& b = entries[j];
          if (!(a.area.met & b.area.layer)) {
            j = b.lastOfLayer;
            continue;
          }
          // Two that share several cells meet in the first of them.
          if (a.area.Meets(b.area) && a.cell == b.cell && !(a.later & b.later)) {
            each(a.index, b.index);
          }
        }
      }
    }
    for (size_t i = 0; i < wide.size(); i++) {
      const Area& area = areas[wide[i]];
      for (uint32_t other = 0; other < areas.size(); other++) {
        if (!(area.met & areas[other].layer) || !area.Meets(areas[other])) continue;
        const auto known = std::lower_bound(wide.begin(), wide.end(), other);
        if (known == wide.end() || *known != other || other > wide[i]) each(wide[i], other);
      }
    }
  }

 private:
  struct Cells {
    int lowX = 0, lowY = 0, highX = -1, highY = -1;
  };
  struct Entry {
    Area area;
    uint32_t index;
    uint32_t cell;         // the same for cells 65,536 apart, which no two that overlap can have
    uint32_t later;        // a bit each: the cell isn't in the area's first column, first row
    uint32_t lastOfLayer;  // in the same bucket, which is sorted by layers
  };
  void Sort(const std::vector<Area>& areas);
  void SortByLayers(const std::vector<Area>& areas);

  std::vector<uint32_t> order;   // of the areas, by layers
  std::vector<Cells> cells;      // that an area covers; none for wide ones
  std::vector<Entry> entries;    // by bucket; several cells may share one
  std::vector<uint32_t> starts;  // of each bucket, and the end
  std::vector<uint32_t> wide;    // cover so many cells that they are compared with all
};

}  // namespace engine
