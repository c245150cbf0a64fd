#include <gtest/gtest.h>

#include <climits>
#include <map>

#include "engine/core/Random.h"

namespace engine {
namespace {

TEST(Random, EachOfSeveralIsDrawnAsOften) {
  constexpr int kDraws = 60000;
  RandomGenerator chance(3);
  for (const auto& [from, below] : {std::pair(0, 2), {1, 7}, {-3, 4}, {5, 6}, {INT_MAX - 3, INT_MAX}}) {
    std::map<int, int> drawn;
    for (int i = 0; i < kDraws; i++) drawn[chance.Range(from, below)]++;
    EXPECT_EQ(static_cast<int>(drawn.size()), below - from);
    EXPECT_EQ(drawn.begin()->first, from);
    EXPECT_EQ(drawn.rbegin()->first, below - 1);
    for (const auto& [value, count] : drawn) EXPECT_NEAR(count * (below - from), kDraws, kDraws / 10) << value;
  }
  EXPECT_EQ(chance.Range(4, 4), 4);
}

}  // namespace
}  // namespace engine
