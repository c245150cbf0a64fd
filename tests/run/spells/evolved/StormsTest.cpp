#include "run/spells/MovingSpellTest.h"
#include "run/spells/evolved/Storms.h"

using enum SkillType;

namespace {

using EvolvedStormsTest = MovingSpellTest;

// Two whirlwinds become four clouds, from the left and the right in turn. The next storm waits for the last of them.
TEST_F(EvolvedStormsTest, AThunderstormComesFromBothSides) {
  Use<ThunderstormSystem, ThunderstormReactiveSystem>();
  GameEntity &strike = Learn(LIGHTNINGSTRIKE, 1), &tornado = Learn(TORNADO, 2);
  Fuse(THUNDERSTORM, strike, tornado);
  GameEntity& enemy = AddClose(3);
  enemy.isTornadoImmunity(true);
  enemy.isLightningStrikeImmunity(true);
  Go(1);
  EXPECT_FALSE(enemy.isTornadoImmunity() || enemy.isLightningStrikeImmunity());
  for (const size_t count : {1, 2, 3, 4}) {
    Go(count == 1 ? 0.01f : 0.2f);
    EXPECT_EQ(CountShown(TORNADO), count);
  }
  float side = 0;
  for (const GameEntity* cloud : Objects(TORNADO)) {
    EXPECT_NE(cloud->direction().value.x, side);
    side = cloud->direction().value.x;
    EXPECT_EQ(cloud->prefab().name, "Thunderstorm_Tornado_");
    EXPECT_NEAR(cloud->damage().value, 24, 1e-5);
  }
  Go(3);  // longer than the cooldown
  EXPECT_EQ(Objects(TORNADO).size() + CountWaiting(TORNADO), 4);
  for (GameEntity* cloud : Objects(TORNADO)) cloud->gettingDestroyed(true);
  Go(0.1f);
  EXPECT_EQ(CountWaiting(TORNADO), 4);
}

// Once a cast, and with the perk for it every fifth strike is critical.
TEST_F(EvolvedStormsTest, LightningStrikesWhomAThunderstormTouches) {
  Use<ThunderstormReactiveSystem>();
  GameEntity &strike = Learn(LIGHTNINGSTRIKE, 1), &tornado = Learn(TORNADO, 1);
  GameEntity& storm = Fuse(THUNDERSTORM, strike, tornado);
  game.hasRing4_2(true);
  for (int i = 0; i < 11; i++) AddClose(static_cast<float>(i)).isTornadoImmunity(true);
  GameEntity& struck = AddClose(20);
  struck.isLightningStrikeImmunity(true);
  struck.isTornadoImmunity(true);
  Go(0.1f);
  const std::vector<GameEntity*> strikes = Objects(LIGHTNINGSTRIKE);
  ASSERT_EQ(strikes.size(), 11);
  for (size_t i = 0; i < strikes.size(); i++) {
    EXPECT_EQ(strikes[i]->position().value.x, static_cast<float>(i));
    EXPECT_EQ(strikes[i]->hasCritChance(), i % 5 == 4);
    EXPECT_EQ(strikes[i]->linkedEntity().id, storm.id().value);
  }
  EXPECT_NEAR(strikes[4]->damage().value, 24, 1e-5);
}

}  // namespace
