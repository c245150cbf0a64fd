#include "run/spells/MovingSpellTest.h"
#include "run/spells/SkillStatistics.h"
#include "run/spells/evolved/Places.h"

using engine::Vec2;
using engine::Vec3;
using enum SkillType;

namespace {

using EvolvedPlacesTest = MovingSpellTest;

TEST_F(EvolvedPlacesTest, GlobesTakeALittleOfHisAuraAndBringItBack) {
  Use<LightsicleActivationSystem, LightsicleReactiveSystem>();
  for (int i = 0; i < 5; i++) AddClose(3 + 0.1f * static_cast<float>(i), 0.2f);
  GameEntity &aura = Learn(LIGHTNINGAURA, 1), &icicles = Learn(ICICLERAIN, 7);
  GameEntity& evolved = Fuse(LIGHTSICLE, aura, icicles);
  Go(1);
  for (int i = 0; i < 6; i++) Go(0.05f);
  const std::vector<GameEntity*> globes = Objects(LIGHTNINGAURA);
  ASSERT_EQ(globes.size(), 3);
  EXPECT_FLOAT_EQ(aura.size().value, 0.85f);
  GameEntity& globe = *globes[0];
  EXPECT_GT(glm::dot(globe.direction().value, globe.targetPosition().value), 0);
  globe.rigidbody().value->SetPosition(Vec2(globe.targetPosition().value));
  for (int i = 0; i < 3; i++) Go(0.02f);
  EXPECT_LT(glm::dot(globe.direction().value, PlaceOf(globe).x * Vec3(1, 0, 0)), 0);
  globe.rigidbody().value->SetPosition({0, 0});
  for (int i = 0; i < 3; i++) Go(0.02f);
  EXPECT_TRUE(globe.gettingDestroyed());
  EXPECT_FLOAT_EQ(aura.size().value, 0.9f);
  // All that the aura does from now on is Lightsicle's, and it does less also once the hero has got stronger.
  EXPECT_EQ(aura.dpsMeterId().value, evolved.dpsMeterId().value);
  EXPECT_NEAR(aura.damage().value, 3.7, 1e-5);
  EXPECT_NEAR(SkillStatistics::Damage(aura), 3.7, 1e-5);
}

}  // namespace
