#include <functional>

#include "player/skills/Buffs.h"
#include "run/combat/CombatTest.h"
#include "run/combat/EnemyHitSystem.h"

using namespace engine;

namespace {

using E = GameEntity;

class EnemyHitSystemTest : public CombatTest {
 protected:
  EnemyHitSystemTest() { Use<EnemyHitSystem>(); }

  E& AddFoe(Flags flags, double damage) {
    E& foe = With(Add({1, 0, 0}), flags);
    foe.AddDamage(damage);
    return foe;
  }
  void Meet(E& attacker, Flag kind) {
    Touch(hero, attacker, kind, &E::isEnemyTrigger);
    Pass();
  }
  double Pending() const { return PendingDamage(hero); }
};

TEST_F(EnemyHitSystemTest, HowMuchAHitHurts) {
  constexpr Flag body = &E::isCollisionStay, shot = &E::isTriggerEnter, area = &E::isTriggerStay;
  struct Case {
    Flag kind;
    Flags attacker;
    double damage;
    bool ends = false;
    std::function<void(GameContext& game)> gear = {};
  };
  const Case cases[] = {
      {body, {&E::isEnemy}, 40},
      {body, {&E::isEnemy, &E::isRanged}, 0},
      {body, {&E::isEnemy, &E::isFrozen}, 0},
      {body, {&E::isEnemy, &E::isRunner3}, 40, true},
      {body, {&E::isEnemy, &E::isElite}, 28, false, [](GameContext& game) { game.hasGlove4_2(true); }},
      {shot, {&E::isProjectile, &E::isRanged}, 40, true},
      {shot, {&E::isProjectile}, 40},
      {shot, {&E::isEnemy}, 0},
      {shot, {&E::isProjectile}, 30, false, [](GameContext& game) { game.ReplaceTalentDeflect(25); }},
      {area, {&E::isProjectile}, 40},
      {body, {&E::isEnemy}, 38, false, [](GameContext& game) { game.hasArmor2_1(true); }},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(&each - cases);
    if (each.gear) each.gear(game);
    E& attacker = AddFoe(each.attacker, 40);
    Meet(attacker, each.kind);
    EXPECT_EQ(Pending(), each.damage);
    EXPECT_EQ(attacker.gettingDestroyed(), each.ends);
    if (hero.hasDamaged()) hero.RemoveDamaged();
  }
  Meet(Add({1, 0, 0}), body);  // a shrine and the like
  EXPECT_EQ(Pending(), 0);
}

TEST_F(EnemyHitSystemTest, WhatLiesOnTheGroundHurtsNowAndThen) {
  for (const Flag kind : Flags{&E::isEnemyLaser, &E::isEnemyMovingZones, &E::isEnemyOrbs, &E::isEnemyAura,
                               &E::isEnemyPoisonZone, &E::isEnemyRangeLaser}) {
    E& area = AddFoe({kind}, 7);
    const double before = Pending();
    Meet(area, &E::isTriggerStay);
    Meet(area, &E::isTriggerStay);
    EXPECT_EQ(Pending() - before, 7);
  }
  EXPECT_FLOAT_EQ(hero.enemyMovingZonesImmunity().removeTime, 10.3f);
}

TEST_F(EnemyHitSystemTest, ADodgedShotEndsTheBuffForNotBeingHit) {
  game.hasBoot1_1(true);
  hero.ReplaceDodge(1);
  hero.ReplaceBonusDodge(25);
  game.ReplaceZadaNoHitBuff(11, 3);
  Meet(AddFoe({&E::isProjectile}, 40), &E::isTriggerEnter);
  EXPECT_EQ(Pending(), 0);
  EXPECT_EQ(game.GetGroup(GameMatcher::Dodged).Count(), 1);
  EXPECT_EQ(hero.bonusDodge().value, 10);
  EXPECT_EQ(game.zadaNoHitBuff().stack, 0);
  EXPECT_EQ(game.zadaNoHitBuff().nextTickTime, 15);
}

TEST_F(EnemyHitSystemTest, WhoRunsIntoAShotThrowsItBack) {
  game.hasBoot1_2(true);
  hero.AddDirection({0, 1, 0});
  const auto meet = [&](Vec3 direction) {
    E& shot = AddFoe({&E::isProjectile, &E::isRanged}, 4);
    shot.AddSpeed(6);
    shot.AddDirection(direction);
    Meet(shot, &E::isTriggerEnter);
    EXPECT_TRUE(shot.gettingDestroyed());
  };
  meet({1, 0, 0});
  EXPECT_EQ(Pending(), 4);
  meet({0.2f, -0.98f, 0});
  EXPECT_EQ(Pending(), 4);
  const auto answer = game.GetGroup(GameMatcher::Prefab).Single();
  EXPECT_EQ(answer->prefab().name, "ReflectedProjectile");
  EXPECT_EQ(answer->damage().value, 400);
  EXPECT_EQ(answer->direction().value, Vec3(0, 1, 0));
}

TEST_F(EnemyHitSystemTest, TheClosestEnemyPaysForIt) {
  game.hasArmor2_1(true);
  game.hasArmor2_2(true);
  game.hasGlove3_1(true);
  game.hasGlove3_2(true);
  E &closest = AddEnemy({0, 2, 0}), &attacker = AddFoe({&E::isEnemy}, 40);
  closest.isClosestEnemy(true);
  Meet(attacker, &E::isCollisionStay);
  EXPECT_EQ(Pending(), 38);
  EXPECT_EQ(closest.damaged().value, 200);
  EXPECT_EQ(closest.knockback().yValue, 10);
  const auto tornado = game.GetGroup(GameMatcher::Prefab).Single();
  EXPECT_TRUE(tornado->isFrostbolt());
  EXPECT_EQ(tornado->direction().value, Vec3(0, 1, 0));
  // A box is no enemy: it isn't pushed.
  closest.isClosestEnemy(false);
  E& box = Add({2, 0, 0});
  box.isClosestEnemy(true);
  Meet(attacker, &E::isCollisionStay);
  EXPECT_FALSE(box.hasKnockback());
}

TEST_F(EnemyHitSystemTest, ARunMayKillAtTheFirstTouch) {
  game.ReplaceGameplayDebuff(GameplayDebuff::OneShot);
  E& attacker = AddFoe({&E::isEnemy}, 1);
  hero.AddInvulnerable(9, 5);
  Meet(attacker, &E::isCollisionStay);
  EXPECT_EQ(hero.health().value, 100);
  hero.RemoveInvulnerable();
  Meet(attacker, &E::isCollisionStay);
  EXPECT_EQ(hero.health().value, 0);
  EXPECT_EQ(state.GetGroup(GameStateMatcher::Proc).Single()->proc().str, "ingame_floating_oneShot");
}

}  // namespace
