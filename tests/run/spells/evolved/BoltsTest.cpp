#include "engine/world/LineRenderer.h"
#include "run/combat/ProjectileHits.h"
#include "run/spells/Auras.h"
#include "run/spells/MovingSpellTest.h"
#include "run/spells/evolved/Bolts.h"

using engine::Vec3;
using enum SkillType;

namespace {

using EvolvedBoltsTest = MovingSpellTest;

// Five a second, whatever the fireball's own numbers.
TEST_F(EvolvedBoltsTest, FrostfireBoltsComeInFives) {
  Use<FrostfireBoltSystem>();
  ActiveSkillData& slow = Define(FIREBALL);
  slow.baseCooldown = 3;
  slow.baseSize = 2;
  slow.basePierceCount = 0;
  slow.UpdateData();
  GameEntity& fireball = AddSkill(FIREBALL);
  GameEntity& evolved = Fuse(FROSTFIREBOLT, fireball, Learn(FROSTBOLT, 1));
  Go(1);
  EXPECT_EQ(CountWaiting(FROSTBOLT), 0);  // nobody is near
  AddClose(4);
  Go(0);
  EXPECT_EQ(CountWaiting(FROSTBOLT), 5);
  for (const size_t count : {1, 2, 3, 4, 5}) {
    Go(count == 1 ? 0.01f : 0.15f);
    EXPECT_EQ(CountShown(FROSTBOLT), count);
  }
  for (const GameEntity* bolt : Objects(FROSTBOLT)) {
    EXPECT_EQ(bolt->prefab().name, "FrostfireBolt_");
    EXPECT_NEAR(bolt->damage().value, 10.5, 1e-6);
    EXPECT_EQ(bolt->size().value, 1);
    EXPECT_EQ(bolt->pierceCount().value, 1);
  }
  Go(0.4f);
  EXPECT_EQ(CountWaiting(FROSTBOLT), 5);

  // One that is repeated comes sooner by the fireball's cooldown, which is longer than a second: at once.
  game.hasAmulet3_1(true);
  const float now = state.time().value;
  for (int i = 0; i < 1000 && state.GetGroup(GameStateMatcher::Proc).Count() == 0; i++) {
    evolved.ReplaceLastActiveTime(0);
    Pass();
  }
  EXPECT_FLOAT_EQ(evolved.lastActiveTime().value, now - 3 + 0.1f);
}

// Once a second, whatever the cooldown. Where it strikes lightning leaps on, and to the same enemy if there is no
// other.
TEST_F(EvolvedBoltsTest, AThunderboltSpinsAWeb) {
  Use<ThunderboltSystem, ProjectileHitSystem>();
  Define(LIGHTNINGBOLT).projectile2PhysicsPrefabRef = "run/physics/thunderbolt";
  GameEntity &first = AddSkill(LIGHTNINGBOLT), &second = Learn(CHAINLIGHTNING, 3);
  Fuse(THUNDERBOLT, first, second);
  GameEntity& enemy = AddClose(6);
  GiveBody(enemy);
  Go(1);
  Go(0.1f);
  ASSERT_EQ(CountShown(LIGHTNINGBOLT), 1);
  GameEntity& bolt = *Objects(LIGHTNINGBOLT)[0];
  EXPECT_NEAR(bolt.damage().value, 45, 1e-5);
  Go(0.1f);
  Touch(enemy, bolt, &GameEntity::isTriggerEnter);
  Go(0.01f);
  EXPECT_TRUE(bolt.gettingDestroyed());
  ASSERT_EQ(CountShown(CHAINLIGHTNING), 1);
  GameEntity& web = *Objects(CHAINLIGHTNING)[0];
  GiveBody(web);
  auto* line = web.visual().gameObject->Add<engine::LineRenderer>();
  web.AddLineRenderer(engine::List<engine::Ref<engine::LineRenderer>>{line});
  Pass();
  EXPECT_EQ(line->Count(), 3);
  EXPECT_NEAR(PendingDamage(enemy), 45 + 2 * 8, 1e-4);
  bolt.Destroy();
  Go(0.6f);
  EXPECT_EQ(CountShown(LIGHTNINGBOLT) + CountWaiting(LIGHTNINGBOLT), 0);
  Go(0.3f);
  EXPECT_EQ(CountWaiting(LIGHTNINGBOLT), 1);
}

// Three balls, each of which ends as a ring of three.
TEST_F(EvolvedBoltsTest, AFirelightBallEndsAsARing) {
  Use<FirelightBallActivationSystem>();
  GameEntity &ball = Learn(FIREBALL, 3), &bolt = Learn(LIGHTNINGBOLT, 1);
  Fuse(FIRELIGHTBALL, ball, bolt);
  AddClose(4);
  Go(1);
  for (const size_t count : {1, 2, 3}) {
    Go(count == 1 ? 0.01f : 0.25f);
    EXPECT_EQ(CountShown(FIREBALL), count);
  }
  Go(0.01f);
  GameEntity& first = *Objects(FIREBALL)[0];
  const Vec3 place = first.position().value;
  first.gettingDestroyed(true);
  Pass();
  Go(0.01f);
  const std::vector<GameEntity*> sparks = Objects(LIGHTNINGBOLT);
  ASSERT_EQ(sparks.size(), 3);
  for (size_t i = 0; i < 3; i++) {
    const Vec3 way = sparks[i]->direction().value, next = sparks[(i + 1) % 3]->direction().value;
    EXPECT_NEAR(glm::dot(way, next), -0.5f, 1e-4);
    EXPECT_LT(glm::distance(sparks[i]->position().value, place + 1.25f * way), 0.2f);
    EXPECT_NEAR(sparks[i]->damage().value, 5, 1e-6);
    EXPECT_EQ(sparks[i]->prefab().name, "FirelightBall_Fireball_");
  }
  sparks[0]->gettingDestroyed(true);
  Pass();
  EXPECT_EQ(CountShown(LIGHTNINGBOLT), 2);  // they don't do so again
}

// Six missiles leave two flowers. The first one does already, so that the new spell is seen at once.
TEST_F(EvolvedBoltsTest, EveryThirdMissileBecomesAFlower) {
  Use<FreezingBarrageSystem>();
  GameEntity &missile = Learn(ARCANEBARRAGE, 5), &nova = Learn(FROSTNOVA, 1);
  Fuse(FREEZINGBARRAGE, missile, nova);
  AddClose(4);
  int ended = 0;
  for (int i = 0; i < 45; i++) {  // three casts in four and a half seconds
    Go(0.1f);
    for (GameEntity* each : Objects(ARCANEBARRAGE)) {
      if (!each->hasView()) continue;
      each->rigidbody().value->SetPosition({static_cast<float>(++ended), 0});
      each->ReplacePosition({static_cast<float>(ended), 0, 0});
      Pass();
      each->gettingDestroyed(true);
      Pass();
      each->Destroy();
    }
  }
  EXPECT_EQ(ended, 6);
  const std::vector<GameEntity*> flowers = Objects(FROSTNOVA);
  ASSERT_EQ(flowers.size(), 2);
  EXPECT_EQ(flowers[0]->position().value.x, 1);
  EXPECT_EQ(flowers[1]->position().value.x, 4);
  EXPECT_NEAR(flowers[0]->damage().value, 10.5, 1e-5);
}

// Around the hero there is none from then on.
TEST_F(EvolvedBoltsTest, AurasRideOnMissiles) {
  Use<LightningBarrageSystem, LentAuraSystem>();
  GameEntity &missile = Learn(ARCANEBARRAGE, 4), &aura = Learn(LIGHTNINGAURA, 1);
  GiveBody(aura);
  Fuse(LIGHTNINGBARRAGE, missile, aura);
  Pass(2);
  EXPECT_FALSE(aura.view().gameObject->IsActive());
  AddClose(4);
  Go(1);
  for (int i = 0; i < 60; i++) Go(0.01f);
  const std::vector<GameEntity*> missiles = Objects(ARCANEBARRAGE);
  std::vector<GameEntity*> auras = Objects(LIGHTNINGAURA);
  ASSERT_EQ(missiles.size(), 4);
  ASSERT_EQ(auras.size(), 4);
  EXPECT_LT(glm::distance(PlaceOf(*auras[2]), PlaceOf(*missiles[2])), 0.3f);
  EXPECT_NEAR(auras[2]->damage().value, 12, 1e-5);
  missiles[2]->gettingDestroyed(true);
  Pass();
  EXPECT_TRUE(auras[2]->gettingDestroyed());
  EXPECT_EQ(CountShown(LIGHTNINGAURA), 3);
}

// Every six seconds three icebergs, which last five. They fire to both sides every 0.95 to 1.45 seconds.
TEST_F(EvolvedBoltsTest, IcebergsFireToBothSides) {
  Use<FrostBarrageActivationSystem>();
  ActiveSkillData& bolt = Define(FROSTBOLT);
  bolt.projectile2PhysicsPrefabRef = "run/physics/iceberg";
  bolt.baseProjectileCount = 3;
  bolt.UpdateData();
  GameEntity &ice = AddSkill(FROSTBOLT), &missile = Learn(ARCANEBARRAGE, 1);
  Fuse(FROSTBARRAGE, ice, missile);
  GameEntity& enemy = AddClose(4);
  Go(1);
  ForgetClose();
  Go(3);
  EXPECT_EQ(CountWaiting(FROSTBOLT), 3);
  game.closeEnemies().list.Add(&enemy);
  Go(0.01f);
  const std::vector<GameEntity*> bergs = Objects(FROSTBOLT);
  ASSERT_EQ(bergs.size(), 3);
  EXPECT_EQ(bergs[0]->speed().value, 6);
  EXPECT_EQ(bergs[0]->duration().value, 5);
  EXPECT_NEAR(bergs[0]->damage().value, 39, 1e-5);
  for (int i = 0; i < 93; i++) Go(0.01f);
  EXPECT_EQ(CountShown(ARCANEBARRAGE), 0);
  for (int i = 0; i < 54; i++) Go(0.01f);
  const std::vector<GameEntity*> shots = Objects(ARCANEBARRAGE);
  ASSERT_EQ(shots.size(), 6);
  for (const GameEntity* shot : shots) {
    EXPECT_NEAR(glm::dot(shot->direction().value, bergs[0]->direction().value), 0, 1e-4);
    EXPECT_NEAR(shot->damage().value, 16, 1e-5);
  }
  EXPECT_LT(glm::dot(shots[0]->direction().value, shots[1]->direction().value), -0.9f);
  enemy.isBoss(true);
  bergs[0]->ReplaceHitEntity(enemy.id().value);
  for (int i = 0; i < 33; i++) Go(0.01f);
  EXPECT_EQ(CountShown(ARCANEBARRAGE), 8);  // from the midst of a boss
  Go(3);
  EXPECT_EQ(CountWaiting(FROSTBOLT), 3);  // of the next cast
}

// Up, left, down and right; the next time between them.
TEST_F(EvolvedBoltsTest, DragonsFlyApart) {
  Use<DragonBoltActivationSystem>();
  Define(FIREBREATH).projectile2PhysicsPrefabRef = "run/physics/dragon-breath";
  GameEntity &breath = AddSkill(FIREBREATH), &bolt = Learn(LIGHTNINGBOLT, 4);
  Fuse(DRAGONBOLT, breath, bolt);
  Go(1);
  Go(1);
  EXPECT_EQ(CountWaiting(LIGHTNINGBOLT), 4);  // for somebody
  AddClose(8);
  hero.ReplacePosition({1, 0, 0});
  const float half = std::sqrt(0.5f);
  const Vec3 ways[][4] = {{{0, 1, 0}, {-1, 0, 0}, {0, -1, 0}, {1, 0, 0}},
                          {{-half, half, 0}, {-half, -half, 0}, {half, -half, 0}, {half, half, 0}}};
  for (const auto& star : ways) {
    Go(0.01f);
    const std::vector<GameEntity*> dragons = Objects(LIGHTNINGBOLT);
    ASSERT_EQ(dragons.size(), 4);
    for (size_t i = 0; i < 4; i++) {
      EXPECT_LT(glm::distance(dragons[i]->direction().value, star[i]), 1e-4);
      EXPECT_LT(glm::distance(dragons[i]->position().value, Vec3(1, 0, 0) + 1.5f * star[i]), 0.1f);
    }
    EXPECT_EQ(dragons[0]->speed().value, 4);
    Go(0.01f);
    Go(0.01f);
    ASSERT_EQ(CountShown(FIREBREATH), 4);
    GameEntity& flames = *Objects(FIREBREATH)[0];
    EXPECT_NEAR(flames.damage().value, 20, 1e-5);
    EXPECT_LT(glm::distance(PlaceOf(flames), PlaceOf(*dragons[0])), 0.2f);
    for (GameEntity* each : dragons) each->gettingDestroyed(true);
    Go(0.01f);
    EXPECT_EQ(CountShown(FIREBREATH), 0);
    Go(1.1f);
  }
}

}  // namespace
