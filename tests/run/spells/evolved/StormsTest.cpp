#include "engine/world/LineRenderer.h"
#include "run/spells/MovingSpellTest.h"
#include "run/spells/Spells.h"
#include "run/spells/evolved/Storms.h"

using enum SkillType;

namespace {

class EvolvedStormsTest : public MovingSpellTest {
 protected:
  static void Draw(GameEntity& lightning) {
    auto* line = lightning.visual().gameObject->Add<engine::LineRenderer>();
    lightning.AddLineRenderer(engine::List<engine::Ref<engine::LineRenderer>>{line});
  }
};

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

// ---- Breath

// The longer cooldown and the longer life of both count: a breath of 5 seconds each 6 seconds, and a beam behind it.
TEST_F(EvolvedStormsTest, AFireBeamBurnsAheadAndShinesBehind) {
  Use<ArcaneBeamActivationSystem, FireBeamActivationSystem>();
  for (const auto& [type, cooldown, duration] : {std::tuple(ARCANEBEAM, 4.0f, 3.0f), {FIREBREATH, 6.0f, 5.0f}}) {
    ActiveSkillData& data = Define(type);
    data.baseCooldown = cooldown;
    data.baseDuration = duration;
    data.UpdateData();
  }
  GameEntity &beam = AddSkill(ARCANEBEAM), &breath = AddSkill(FIREBREATH);
  PassAt(10);
  Go(4);
  Go(0.1f);
  const int before = Objects(ARCANEBEAM).at(0)->id().value;
  Fuse(FIREBEAM, beam, breath);
  Go(0.1f);  // which is at 14.2
  Go(0.1f);
  EXPECT_TRUE(GetEntityWithId(game, before)->gettingDestroyed());
  const auto count = [&](SkillType type) {
    return std::ranges::count_if(Objects(type), [](const GameEntity* each) { return each->isFireBeam(); });
  };
  ASSERT_EQ(count(ARCANEBEAM), 1);
  ASSERT_EQ(count(FIREBREATH), 1);
  for (int i = 0; i < 100; i++) Go(0.001f);  // it turns there
  GameEntity &light = *Objects(ARCANEBEAM).at(0), &flames = *Objects(FIREBREATH).at(0);
  EXPECT_NEAR(std::abs(std::remainder(light.rigidbody().value->Angle(), 360.0f)), 180, 1);  // he looks up
  EXPECT_NEAR(std::remainder(flames.rigidbody().value->Angle(), 360.0f), 0, 1);
  EXPECT_NEAR(light.damage().value, 6.5, 1e-5);
  EXPECT_NEAR(flames.damage().value, 6, 1e-5);
  EXPECT_EQ(light.duration().value, 5);
  EXPECT_EQ(flames.duration().value, 5);
  light.gettingDestroyed(true);
  flames.gettingDestroyed(true);
  PassAt(20.1f);
  EXPECT_EQ(count(ARCANEBEAM) + CountWaiting(ARCANEBEAM), 0);
  PassAt(20.3f);
  EXPECT_EQ(CountWaiting(ARCANEBEAM), 1);
}

// At most five times a second, on who burns, and with the perk for it every fifth strike is critical.
TEST_F(EvolvedStormsTest, ADragonRoarStrikesWhoBurns) {
  Use<DragonRoarSystem, DragonRoarStrikeSystem>();
  GameEntity &breath = Learn(FIREBREATH, 1), &strike = Learn(LIGHTNINGSTRIKE, 1);
  GameEntity& dragon = Fuse(DRAGONROAR, breath, strike);
  GameEntity& enemy = AddClose(4);
  game.hasRing4_2(true);
  Go(0.1f);
  Go(0.1f);
  EXPECT_NEAR(Objects(FIREBREATH).at(0)->damage().value, 13.3, 1e-5);
  EXPECT_EQ(CountShown(LIGHTNINGSTRIKE), 0);
  enemy.AddFireBreathImmunity(state.time().value);
  for (size_t count = 1; count <= 5; count++) {
    enemy.isLightningStrikeImmunity(true);
    Go(0.1f);
    EXPECT_FALSE(enemy.isLightningStrikeImmunity());
    Go(0.1f);
    const std::vector<GameEntity*> strikes = Objects(LIGHTNINGSTRIKE);
    ASSERT_EQ(strikes.size(), count);
    EXPECT_EQ(strikes.back()->position().value, enemy.position().value);
    EXPECT_NEAR(strikes.back()->damage().value, 5, 1e-5);
    EXPECT_EQ(strikes.back()->critChance().value, count == 5 ? 100 : 0);
    dragon.RemoveDragonRoarCooldown();
  }
}

// ---- Storm and steps

TEST_F(EvolvedStormsTest, ABurnadoLeavesABurningLane) {
  Use<BurnadoActivationSystem>();
  GameEntity &boots = Learn(FIERYBOOTS, 1), &tornado = Learn(TORNADO, 1);
  tornado.ReplaceProjectileCount(2.5f);
  Fuse(BURNADO, boots, tornado);
  Go(1);
  for (int i = 0; i < 6; i++) Go(0.1f);
  ASSERT_EQ(CountShown(TORNADO), 3);
  GameEntity& pillar = *Objects(TORNADO).at(0);
  EXPECT_NEAR(pillar.damage().value, 12, 1e-5);
  const engine::Vec2 start = PlaceOf(pillar);
  EXPECT_EQ(start.x, -15);
  pillar.rigidbody().value->SetPosition(start + engine::Vec2(8, 0));
  Go(0.1f);
  Go(0.1f);
  ASSERT_EQ(CountShown(FIERYBOOTS), 2);
  const GameEntity& flame = *Objects(FIERYBOOTS).at(1);
  EXPECT_NEAR(flame.position().value.x, start.x + 7, 1e-4);
  EXPECT_EQ(flame.size().value, 2);
  EXPECT_NEAR(flame.damage().value, 6, 1e-5);
  EXPECT_EQ(flame.prefab().name, "Burnado_FieryBoots_");
}

TEST_F(EvolvedStormsTest, EachStepOfFrostfireBootsBurstsOnce) {
  Use<FrostfireBootsSystem>();
  GameEntity &boots = Learn(FIERYBOOTS, 1), &nova = Learn(FROSTNOVA, 3);
  Fuse(FROSTFIREBOOTS, boots, nova);
  for (const float way : {0.0f, 0.0f, 1.5f, 1.6f, 3.0f, 3.2f}) {
    hero.ReplacePosition({way, 0, 0});
    Go(0.1f);
  }
  for (int i = 0; i < 3; i++) Go(0.1f);
  const std::vector<GameEntity*> steps = Objects(FIERYBOOTS), novas = Objects(FROSTNOVA);
  ASSERT_EQ(steps.size(), 2);  // at 1.6 and 3.2
  ASSERT_EQ(novas.size(), 2);
  EXPECT_EQ(novas[1]->position().value, steps[1]->position().value);
  EXPECT_NEAR(steps[0]->damage().value, 14, 1e-5);
  EXPECT_NEAR(novas[0]->damage().value, 3.5, 1e-5);
  EXPECT_NEAR(novas[0]->size().value, 0.4, 1e-5);
}

// ---- Lightning

TEST_F(EvolvedStormsTest, AChainNovaBurstsAtEachEnemyButNotAtABox) {
  Use<ChainNovaActivationSystem>();
  GameEntity &chain = Learn(CHAINLIGHTNING, 3), &nova = Learn(FROSTNOVA, 1);
  Fuse(CHAINNOVA, chain, nova);
  GameEntity &first = AddClose(3), &second = AddClose(4), &box = AddClose(5);
  box.isContainer(true);
  Go(1);
  Go(0.1f);
  GameEntity& lightning = *Objects(CHAINLIGHTNING).at(0);
  GiveBody(lightning);
  Draw(lightning);
  Pass();
  EXPECT_TRUE(box.gettingDestroyed());
  EXPECT_NEAR(PendingDamage(first), 11.5, 1e-5);
  EXPECT_NEAR(PendingDamage(second), 11.5, 1e-5);
  ASSERT_EQ(CountShown(FROSTNOVA), 2);
  EXPECT_NEAR(Objects(FROSTNOVA)[0]->damage().value, 17.5, 1e-5);
}

// Four channels open one after the other. Each takes a globe along, which returns when nobody is left.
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
    each->gettingDestroyed(true);  // as at the hero's death
  }
  Go(0.1f);
  Go(0.1f);
  EXPECT_EQ(globes().size(), 4);
}

}  // namespace
