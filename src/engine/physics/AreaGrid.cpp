#include "engine/physics/AreaGrid.h"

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

}  // namespace

void AreaGrid::Sort(std::span<const Area> areas) {
  const size_t buckets = std::bit_ceil(areas.size() + 1);
  SortByLayers(areas);
  starts.assign(buckets + 1, 0);
  visits.clear();
  wide.clear();
  for (const uint32_t i : order) {
    const Area& area = areas[i];
    if (!area.HasPlace()) continue;
    const int lowX = CellOf(area.low.x), lowY = CellOf(area.low.y);
    const int highX = CellOf(area.high.x), highY = CellOf(area.high.y);
    if (int64_t{highX - lowX + 1} * (highY - lowY + 1) > kMostCells) {
      wide.push_back(i);
      continue;
    }
    for (int y = lowY; y <= highY; y++) {
      for (int x = lowX; x <= highX; x++) {
        const auto column = static_cast<uint32_t>(x), row = static_cast<uint32_t>(y);
        const uint32_t bucket = (column * 73856093u ^ row * 19349663u) & static_cast<uint32_t>(buckets - 1);
        starts[bucket]++;
        visits.push_back({i, column << 16 | (row & 0xffff), (x > lowX) | (y > lowY) * 2u, bucket});
      }
    }
  }
  std::sort(wide.begin(), wide.end());
  uint32_t end = 0;
  for (uint32_t& start : starts) start = end += start;
  entries.resize(end);
  for (const Visit& visit : visits) {  // fills each bucket from its end to its beginning
    const uint32_t place = --starts[visit.bucket];
    entries[place] = {areas[visit.index], visit.index, visit.cell, visit.later, place};
  }
}

void AreaGrid::SortByLayers(std::span<const Area> areas) {
  std::array<uint32_t, 33> places{};
  for (const Area& area : areas) places[static_cast<size_t>(std::countr_zero(area.layer)) + 1]++;
  for (size_t i = 1; i < places.size(); i++) places[i] += places[i - 1];
  order.resize(areas.size());
  for (uint32_t i = 0; i < areas.size(); i++) {
    order[places[static_cast<size_t>(std::countr_zero(areas[i].layer))]++] = i;
  }
}

}  // namespace engine
