#include "engine/physics/Grid.h"

#include <array>
#include <bit>

namespace engine {
namespace {

constexpr float kCell = 2;  // somewhat more than a creature
constexpr int kMostCells = 64;
constexpr float kFarthest = 1e6f;  // in cells; what is farther away shares the last one

int CellOf(float value) {
  const float cells = std::clamp(value * (1 / kCell), -kFarthest, kFarthest);
  const int cut = static_cast<int>(cells);
  return cut - (cells < static_cast<float>(cut) ? 1 : 0);
}

bool HasPlace(const Grid::Area& area) {  // false for NaN
  return area.low.x < area.high.x && area.low.y < area.high.y;
}

}  // namespace

void Grid::Sort(const std::vector<Area>& areas) {
  const size_t buckets = std::bit_ceil(areas.size() + 1);
  const auto bucketOf = [mask = static_cast<uint32_t>(buckets - 1)](int x, int y) {
    return (static_cast<uint32_t>(x) * 73856093u ^ static_cast<uint32_t>(y) * 19349663u) & mask;
  };
  SortByLayers(areas);
  wide.clear();
  cells.assign(areas.size(), {});
  for (uint32_t i = 0; i < areas.size(); i++) {
    const Area& area = areas[i];
    if (!HasPlace(area)) continue;
    const Cells own{CellOf(area.low.x), CellOf(area.low.y), CellOf(area.high.x), CellOf(area.high.y)};
    if (int64_t{own.highX - own.lowX + 1} * (own.highY - own.lowY + 1) > kMostCells) {
      wide.push_back(i);
    } else {
      cells[i] = own;
    }
  }
  const auto forCells = [&](auto each) {
    for (const uint32_t i : order) {
      const Cells& own = cells[i];
      for (int y = own.lowY; y <= own.highY; y++) {
        for (int x = own.lowX; x <= own.highX; x++) each(i, own, x, y);
      }
    }
  };
  starts.assign(buckets + 1, 0);
  forCells([&](uint32_t, const Cells&, int x, int y) { starts[bucketOf(x, y)]++; });
  uint32_t end = 0;
  for (uint32_t& start : starts) start = end += start;
  entries.resize(end);
  forCells([&](uint32_t i, const Cells& own, int x, int y) {  // fills each bucket from its end
    const uint32_t place = --starts[bucketOf(x, y)];
    const uint32_t cell = static_cast<uint32_t>(x) << 16 | (static_cast<uint32_t>(y) & 0xffff);
    entries[place] = {areas[i], i, cell, (x > own.lowX) | (y > own.lowY) * 2u, place};
  });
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
