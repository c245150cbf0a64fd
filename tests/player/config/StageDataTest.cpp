#include <gtest/gtest.h>

#include <map>

#include "engine/core/Random.h"
#include "player/config/StageData.h"

namespace {

TEST(StageDataTest, EachKindOfACrowdComesAsOften) {
  const engine::Random::Scope seed(1);
  EventData crowd;
  crowd.enemies = {"first", "second", "last"};
  std::map<std::string, int> came;
  for (int i = 0; i < 3000; i++) came[crowd.GetRandomEnemy().Path()]++;
  for (const engine::AssetRef& each : crowd.enemies) EXPECT_NEAR(came[each.Path()], 1000, 100) << each.Path();

  crowd.enemies = {"alone"};
  const auto before = engine::Random::State();
  EXPECT_EQ(crowd.GetRandomEnemy().Path(), "alone");
  EXPECT_EQ(engine::Random::State(), before);  // drawing a number would change recorded runs
}

}  // namespace
