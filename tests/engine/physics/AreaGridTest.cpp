#include <gtest/gtest.h>

#include <random>
#include <set>

#include "engine/physics/AreaGrid.h"

namespace engine {
namespace {

TEST(AreaGridTest, FindsEveryTwoThatOverlapOnce) {
  std::mt19937 random(1);
  const auto upTo = [&](float most) { return most * static_cast<float>(random() % 1000) / 1000; };
  AreaGrid grid;
  for (const float field : {1.0f, 30.0f, 300.0f, 1e7f}) {  // from a dense crowd to places beyond all cells
    std::vector<AreaGrid::Area> areas;
    for (int i = 0; i < 400; i++) {
      const Vec2 low{upTo(2 * field) - field, upTo(2 * field) - field};
      const float width = i % 50 == 0 ? field : 3;  // some cover most of the field
      const uint32_t layer = 1u << random() % 3;
      const uint32_t met = layer == 4 ? 3 : 7;  // those of the third layer don't meet each other
      areas.push_back({low, low + Vec2(upTo(width), upTo(width)), layer, met});
    }
    std::set<std::pair<uint32_t, uint32_t>> expected, found;
    for (uint32_t i = 0; i < areas.size(); i++) {
      for (uint32_t j = 0; j < i; j++) {
        if (!areas[i].HasPlace() || !areas[j].HasPlace()) continue;
        if ((areas[i].met & areas[j].layer) && areas[i].Meets(areas[j])) expected.emplace(j, i);
      }
    }
    grid.ForPairs(areas, [&](uint32_t a, uint32_t b) {
      EXPECT_TRUE(found.emplace(std::min(a, b), std::max(a, b)).second) << "told twice: " << a << " and " << b;
    });
    EXPECT_EQ(found, expected) << "a field of " << field;
  }
}

}  // namespace
}  // namespace engine
