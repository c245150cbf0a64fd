/*
 * Checks that Scatter strews the same things for the same seed, keeps them apart and inside its
 * area, and leaves the game's random numbers alone. Two copies of one template are compared child
 * by child.
 */
#include <glm/glm.hpp>

#include "TestGame.h"
#include "engine/content/Template.h"
#include "engine/core/Random.h"
#include "engine/world/Scatter.h"

using namespace engine;

class ScatterTest : public TestGame {};

TEST_F(ScatterTest, TheSameSeedStrewsTheSameWithoutTouchingTheGamesRandomNumbers) {
  WriteAsset("stone.json", R"({ "scale": [2, 1, 1] })");
  WriteAsset("ground.json", R"({ "Scatter": { "area": [20, 10], "things": [
      { "thing": "stone", "count": 12, "scale": [0.5, 2], "room": 2 }, { "thing": "stone", "count": 1999999999, "room": 5 } ] } })");
  const auto before = Random::State();
  SceneObject* first = Assets::Load<Template>("ground")->Copy(Vec3(100, 0, 0), Quat(1, 0, 0, 0));
  SceneObject* second = Assets::Load<Template>("ground")->Copy();
  EXPECT_EQ(Random::State(), before);
  ASSERT_EQ(first->ChildCount(), second->ChildCount());
  // The second entry asks for far more stones than the area can hold with a room of 5, so the
  // search has to give up.
  ASSERT_GT(first->ChildCount(), 12);
  EXPECT_LT(first->ChildCount(), 40) << "what has no room is left out";
  for (int i = 0; i < first->ChildCount(); i++) {
    const Vec3 place = first->Child(i)->LocalPosition(), scale = first->Child(i)->LocalScale();
    EXPECT_EQ(place, second->Child(i)->LocalPosition());
    EXPECT_LE(std::abs(place.x), 10);
    EXPECT_LE(std::abs(place.y), 5);
    // The stone itself is twice as wide as high, and the random factor must keep that ratio.
    EXPECT_FLOAT_EQ(scale.x, scale.y * 2);
    // Only the first 12 children are compared with each other, as they come from the entry with a
    // room of 2.
    for (int j = 0; j < std::min(i, 12) && i < 12; j++) {
      EXPECT_GE(glm::distance(place, first->Child(j)->LocalPosition()), 2);
    }
  }
}
