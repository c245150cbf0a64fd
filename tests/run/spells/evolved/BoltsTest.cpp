#include "run/combat/ProjectileHits.h"
#include "run/spells/MovingSpellTest.h"
#include "run/spells/evolved/Bolts.h"

using engine::Vec3;
using enum SkillType;

namespace {

using EvolvedBoltsTest = MovingSpellTest;

// Of 10.5 damage 2.2 are left after seven enemies, and less than a fifth of a Frostbolt's 10 after the next.
TEST_F(EvolvedBoltsTest, ACometMeltsInTheEighthEnemy) {
  Use<FrostfireBoltSystem>();
  GameEntity &fire = Learn(FIREBALL, 1), &ice = Learn(FROSTBOLT, 1);
  Fuse(FROSTFIREBOLT, fire, ice);
  const GameEntity& enemy = AddClose(4);
  for (const float seconds : {1.0f, 0.01f, 0.01f}) Go(seconds);
  GameEntity& comet = *Objects(FROSTBOLT).at(0);
  int hits = 0;
  for (; !comet.gettingDestroyed() && hits < 20; hits++) {
    comet.ReplaceHitEntity(enemy.id().value);
    Go(0.01f);
  }
  EXPECT_EQ(hits, 8);
}

TEST_F(EvolvedBoltsTest, AThunderboltEndsInAWeb) {
  Use<ThunderboltSystem, ProjectileHitSystem>();
  Define(LIGHTNINGBOLT).projectile2PhysicsPrefabRef = "run/physics/thunderbolt";
  GameEntity &first = AddSkill(LIGHTNINGBOLT), &second = Learn(CHAINLIGHTNING, 3);
  Fuse(THUNDERBOLT, first, second);
  GameEntity& enemy = AddClose(6);
  GiveBody(enemy);
  for (const float seconds : {1.0f, 0.1f, 0.1f}) Go(seconds);
  GameEntity& bolt = *Objects(LIGHTNINGBOLT).at(0);
  Touch(enemy, bolt, &GameEntity::isTriggerEnter);
  Go(0.01f);
  EXPECT_TRUE(bolt.gettingDestroyed());
  EXPECT_NEAR(PendingDamage(enemy), 45, 1e-4);
  EXPECT_EQ(CountShown(CHAINLIGHTNING), 1);
}

// These sparks look like the ball, but don't end in a ring again.
TEST_F(EvolvedBoltsTest, AFirelightBallEndsAsARingOfSparks) {
  Use<FirelightBallActivationSystem>();
  GameEntity &ball = Learn(FIREBALL, 3), &bolt = Learn(LIGHTNINGBOLT, 1);
  Fuse(FIRELIGHTBALL, ball, bolt);
  AddClose(4);
  for (const float seconds : {1.0f, 0.01f, 0.01f}) Go(seconds);
  GameEntity& first = *Objects(FIREBALL).at(0);
  const Vec3 place = first.position().value;
  first.gettingDestroyed(true);
  Pass();
  Go(0.01f);
  const std::vector<GameEntity*> sparks = Objects(LIGHTNINGBOLT);
  ASSERT_EQ(sparks.size(), 3);
  for (const GameEntity* spark : sparks) {
    EXPECT_LT(glm::distance(spark->position().value, place + 1.25f * spark->direction().value), 1e-4);
    EXPECT_EQ(spark->prefab().name, "FirelightBall_Fireball_");
  }
  sparks[0]->gettingDestroyed(true);
  Pass();
  EXPECT_EQ(CountShown(LIGHTNINGBOLT), 2);
}

TEST_F(EvolvedBoltsTest, AurasRideOnMissiles) {
  Use<LightningBarrageSystem>();
  GameEntity &missile = Learn(ARCANEBARRAGE, 4), &aura = Learn(LIGHTNINGAURA, 1);
  Fuse(LIGHTNINGBARRAGE, missile, aura);
  AddClose(4);
  Go(1);
  for (int i = 0; i < 60; i++) Go(0.01f);
  const std::vector<GameEntity*> missiles = Objects(ARCANEBARRAGE), auras = Objects(LIGHTNINGAURA);
  ASSERT_EQ(missiles.size(), 4);
  ASSERT_EQ(auras.size(), 4);
  for (size_t i = 0; i < 4; i++) EXPECT_LT(glm::distance(PlaceOf(*auras[i]), PlaceOf(*missiles[i])), 0.3f);
}

TEST_F(EvolvedBoltsTest, IcebergsFireFromTheMidstOfABoss) {
  Use<FrostBarrageActivationSystem>();
  Define(FROSTBOLT).projectile2PhysicsPrefabRef = "run/physics/iceberg";
  GameEntity &ice = AddSkill(FROSTBOLT), &missile = Learn(ARCANEBARRAGE, 1);
  Fuse(FROSTBARRAGE, ice, missile);
  GameEntity& boss = AddClose(4);
  boss.isBoss(true);
  for (const float seconds : {1.0f, 0.01f, 0.01f}) Go(seconds);
  Objects(FROSTBOLT).at(0)->ReplaceHitEntity(boss.id().value);
  for (int i = 0; i < 33; i++) Go(0.01f);
  EXPECT_EQ(CountShown(ARCANEBARRAGE), 2);
}

TEST_F(EvolvedBoltsTest, DragonsBreatheAsLongAsTheyFly) {
  Use<DragonBoltActivationSystem>();
  Define(FIREBREATH).projectile2PhysicsPrefabRef = "run/physics/dragon-breath";
  GameEntity &breath = AddSkill(FIREBREATH), &bolt = Learn(LIGHTNINGBOLT, 4);
  Fuse(DRAGONBOLT, breath, bolt);
  AddClose(8);
  Go(1);
  for (int i = 0; i < 3; i++) Go(0.01f);
  const std::vector<GameEntity*> dragons = Objects(LIGHTNINGBOLT), flames = Objects(FIREBREATH);
  ASSERT_EQ(dragons.size(), 4);
  ASSERT_EQ(flames.size(), 4);
  for (size_t i = 0; i < 4; i++) EXPECT_LT(glm::distance(PlaceOf(*flames[i]), PlaceOf(*dragons[i])), 0.2f);
  dragons[0]->gettingDestroyed(true);
  Go(0.01f);
  EXPECT_EQ(CountShown(FIREBREATH), 3);
}

}  // namespace
