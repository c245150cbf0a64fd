#include "run/spells/MovingSpellTest.h"
#include "run/spells/Spells.h"
#include "run/spells/evolved/Storms.h"

using enum SkillType;

namespace {

using EvolvedStormsTest = MovingSpellTest;

// The beam that was there before the fusion is gone.
TEST_F(EvolvedStormsTest, AFireBeamBurnsAheadAndShinesBehind) {
  Use<ArcaneBeamActivationSystem, FireBeamActivationSystem>();
  GameEntity &beam = Learn(ARCANEBEAM, 1), &breath = Learn(FIREBREATH, 1);
  Go(1);
  Go(0.1f);
  const GameEntity& before = *Objects(ARCANEBEAM).at(0);
  Fuse(FIREBEAM, beam, breath);
  for (int i = 0; i < 3; i++) Go(0.1f);
  EXPECT_TRUE(before.gettingDestroyed());
  for (int i = 0; i < 100; i++) Go(0.001f);  // gives the beam time to turn
  ASSERT_EQ(CountShown(ARCANEBEAM), 1);
  const GameEntity &light = *Objects(ARCANEBEAM)[0], &flames = *Objects(FIREBREATH).at(0);
  EXPECT_NEAR(std::abs(std::remainder(light.rigidbody().value->Angle(), 360.0f)), 180, 1);  // the hero looks up
  EXPECT_NEAR(std::remainder(flames.rigidbody().value->Angle(), 360.0f), 0, 1);
}

// Four channels open one after the other. Each holds a globe, which returns when its target is gone.
TEST_F(EvolvedStormsTest, MassChannelHoldsGlobesOverItsVictims) {
  Use<MassChannelReactiveSystem, MassChannelSystem>();
  GameEntity &channel = Learn(CHANNELLIGHTNING, 1), &aura = Learn(LIGHTNINGAURA, 1);
  Fuse(MASSCHANNEL, channel, aura);
  const auto globes = [&] {
    std::vector<GameEntity*> all = Objects(LIGHTNINGAURA);
    std::erase_if(all, [](const GameEntity* each) { return !each->isMassChannel(); });
    return all;
  };
  Go(1);
  Go(0.1f);
  ASSERT_EQ(globes().size(), 4);
  EXPECT_EQ(CountWaiting(CHANNELLIGHTNING), 0);
  AddClose(8);
  for (int i = 0; i < 6; i++) {
    for (GameEntity* each : Objects(CHANNELLIGHTNING)) {
      if (!each->hasView()) GiveBody(*each), Draw(*each);
    }
    Go(0.1f);
  }
  EXPECT_EQ(CountShown(CHANNELLIGHTNING), 4);
  for (int i = 0; i < 120; i++) Go(0.01f);
  for (const GameEntity* each : globes()) EXPECT_NEAR(PlaceOf(*each).x, 8, 0.5f);
  ForgetClose();
  game.GetGroup(GameMatcher::Enemy).At(0)->gettingDestroyed(true);
  Go(0.01f);
  EXPECT_EQ(CountShown(CHANNELLIGHTNING), 0);
  for (int i = 0; i < 120; i++) Go(0.001f);
  for (GameEntity* each : globes()) {
    EXPECT_NEAR(PlaceOf(*each).x, 0, 0.5f);
    each->gettingDestroyed(true);  // as when the hero dies
  }
  Go(0.1f);
  Go(0.1f);
  EXPECT_EQ(globes().size(), 4);
}

TEST_F(EvolvedStormsTest, WhomAThunderstormTouchesIsStruckAndOneStrikeIsHeard) {
  Use<ThunderstormReactiveSystem>();
  GameEntity &strike = Learn(LIGHTNINGSTRIKE, 1), &tornado = Learn(TORNADO, 1);
  Fuse(THUNDERSTORM, strike, tornado);
  Pass();
  for (const float x : {3.0f, 5.0f}) AddClose(x).isTornadoImmunity(true);
  Pass();
  const std::vector<GameEntity*> strikes = Objects(LIGHTNINGSTRIKE);
  EXPECT_EQ(strikes.size(), 2);
  EXPECT_EQ(std::ranges::count_if(strikes, &GameEntity::hasSkillCastSound), 1);
}

}  // namespace
