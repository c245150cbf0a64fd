#include "engine/core/Random.h"
#include "run/RunGame.h"
#include "run/world/Walls.h"

using engine::Vec2;

namespace {

TEST(WallsTest, UnionIsWhatBothCover) {
  const Wall field{5, 5, {0, 0}}, right{5, 5, {6, 0}}, far{1, 1, {20, 0}};
  const Wall both = field.Union(right);
  EXPECT_EQ(both.Min(), Vec2(1, -5));
  EXPECT_EQ(both.Max(), Vec2(5, 5));
  EXPECT_LT(field.Union(far).HalfWidth, 0);
}

TEST(WallsTest, PutsAFieldBackInside) {
  const Wall arena{10, 10, {0, 0}};
  EXPECT_EQ(WallUtils::PutWallInsideWall(arena, {2, 2, {3, 3}}).Center, Vec2(3, 3));
  EXPECT_EQ(WallUtils::PutWallInsideWall(arena, {2, 2, {9, -20}}, {1, 0}).Center, Vec2(7, -8));
}

TEST(WallsTest, AnyPointOfItsEdgeIsAsLikely) {
  const Wall field{10, 30, {5, -5}};  // half width, half height, middle
  constexpr int kPoints = 8000;
  int counts[4]{};  // points on the left, right, lower and upper side
  for (int i = 0; i < kPoints; i++) {
    const Vec2 way = field.GetRandomPointOnWallSide() - field.Center, size = field.Max() - field.Center;
    const bool isBeside = std::abs(std::abs(way.x) - size.x) < 0.001f,
               isAbove = std::abs(std::abs(way.y) - size.y) < 0.001f;
    ASSERT_TRUE(isBeside || isAbove);
    EXPECT_TRUE(std::abs(way.x) < size.x + 0.001f && std::abs(way.y) < size.y + 0.001f);
    counts[isBeside ? way.x > 0 : 2 + (way.y > 0)]++;
  }
  const Vec2 size = field.Max() - field.Min();
  for (int side = 0; side < 4; side++) {
    const float part = (side < 2 ? size.y : size.x) / (2 * (size.x + size.y));
    EXPECT_NEAR(static_cast<float>(counts[side]) / kPoints, part, 0.03f) << side;
  }
}

TEST(WallsTest, AClosedSideIsMadeOfPieces) {
  const auto places = ClosedWallSpawner(5).GetSpawnPositions(50, {0, -20}, {0, 1});
  ASSERT_EQ(places.size(), 10);
  EXPECT_EQ(places.back(), Vec2(0, 25));
  EXPECT_TRUE(ClosedWallSpawner(5).GetSpawnPositions(4, {0, 0}, {0, 1}).empty());
}

class ArenaTest : public RunGame {};

TEST_F(ArenaTest, NobodyAppearsBesideTheHero) {
  PlayStage(9);
  const float width = game.wallWidth().value, height = game.wallHeight().value, far = state.spawnRadius().max;
  for (const Vec2 place : {Vec2(0, 0), Vec2(width - 2, 0), Vec2(width - 2, 2 - height), Vec2(width / 2, height / 3)}) {
    hero().ReplacePosition({place, 0});
    float nearest = far;
    for (float angle = 0; angle < 360; angle++) {
      const engine::Vec3 chosen = engine::RotateAround({place + Vec2(0, far), 0}, {place, 0}, angle);
      nearest = std::min(nearest, glm::distance(place, Vec2(Wall::ReflectVectorInsideWall(game, chosen, far))));
    }
    EXPECT_GT(nearest, 15) << place.x << " " << place.y;
  }
}

}  // namespace
