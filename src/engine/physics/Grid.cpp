#include "engine/physics/Grid.h"

#include <array>
#include <bit>

namespace engine {
namespace {

constexpr float kCell = 2;  // somewhat more than a creature
constexpr int kMostCells = 64;
constexpr float kFarthest = 1e6f;  // in cells; what is farther away shares the last one

struct Cells {
  int lowX, lowY, highX, highY;
  int64_t Count() const { return int64_t{highX - lowX + 1} * (highY - lowY + 1); }
};

int CellOf(float value) {
  const float cells = std::clamp(value * (1 / kCell), -kFarthest, kFarthest);
  const int cut = static_cast<int>(cells);
  return cut - (cells < static_cast<float>(cut) ? 1 : 0);
}

Cells CellsOf(const Grid::Area& area) {
  return {CellOf(area.low.x), CellOf(area.low.y), CellOf(area.high.x), CellOf(area.high.y)};
}

bool HasPlace(const Grid::Area& area) {  // false for NaN
  return area.low.x < area.high.x && area.low.y < area.high.y;
}

}  // namespace

void Grid::Sort(const std::vector<Area>& areas) {
  const size_t buckets = std::bit_ceil(areas.size() * 2 + 1);
  const auto bucketOf = [mask = static_cast<uint32_t>(buckets - 1)](int x, int y) {
    return (static_cast<uint32_t>(x) * 73856093u ^ static_cast<uint32_t>(y) * 19349663u) & mask;
  };
  SortByLayers(areas);
  const auto forCells = [&](auto each) {
    for (const uint32_t i : order) {
      if (!HasPlace(areas[i])) continue;
      const Cells cells = CellsOf(areas[i]);
      if (cells.Count() > kMostCells) continue;
      for (int y = cells.lowY; y <= cells.highY; y++) {
        for (int x = cells.lowX; x <= cells.highX; x++) each(i, cells, x, y);
      }
    }
  };
  wide.clear();
  for (uint32_t i = 0; i < areas.size(); i++) {
    if (HasPlace(areas[i]) && CellsOf(areas[i]).Count() > kMostCells) wide.push_back(i);
  }
  starts.assign(buckets + 1, 0);
  forCells([&](uint32_t, const Cells&, int x, int y) { starts[bucketOf(x, y)]++; });
  uint32_t end = 0;
  for (uint32_t& start : starts) start = end += start;
  entries.resize(end);
  forCells([&](uint32_t i, const Cells& cells, int x, int y) {  // fills each bucket from its end
    const uint32_t place = --starts[bucketOf(x, y)];
    entries[place] = {areas[i], i, x, y, x == cells.lowX, y == cells.lowY, place};
  });
  for (size_t bucket = 0; bucket < buckets; bucket++) {
    for (uint32_t i = starts[bucket + 1]; i-- > starts[bucket];) {
      const bool isLast = i + 1 == starts[bucket + 1] || entries[i + 1].area.layer != entries[i].area.layer;
      if (!isLast) entries[i].lastOfLayer = entries[i + 1].lastOfLayer;
    }
  }
}

void Grid::SortByLayers(const std::vector<Area>& areas) {
  std::array<uint32_t, 33> places{};
  for (const Area& area : areas) places[static_cast<size_t>(std::countr_zero(area.layer)) + 1]++;
  for (size_t i = 1; i < places.size(); i++) places[i] += places[i - 1];
  order.resize(areas.size());
  for (uint32_t i = 0; i < areas.size(); i++) {
    order[places[static_cast<size_t>(std::countr_zero(areas[i].layer))]++] = i;
  }
}

}  // namespace engine
