/*
 * Lets attackers touch the hero, runs the enemy hit system and reads how much damage then waits on
 * him. A test first sets the perks and the state, then adds an attacker and has the two meet,
 * which marks the contact and runs a pass. One table goes through the kinds of contact with a
 * single touch each. The tests after it are for rules that need several touches, a moving clock,
 * or an answer to the hit, such as a reflected shot or a struck enemy.
 */
#include <functional>

#include "player/skills/Buffs.h"
#include "run/combat/CombatTest.h"
#include "run/combat/EnemyHitSystem.h"
#include "run/state/EnemyData.h"
#include "run/world/Cleanups.h"

using namespace engine;

namespace {

using E = GameEntity;

class EnemyHitSystemTest : public CombatTest {
 protected:
  EnemyHitSystemTest() { Use<EnemyHitSystem>(); }

  // The damage is all that makes it a foe. What it is, be it a body, a shot or a zone on the
  // ground, is told by the flags alone, so a test must pass them even for a plain enemy.
  E& AddFoe(Flags flags, double damage) {
    E& foe = With(Add({1, 0, 0}), flags);
    foe.AddDamage(damage);
    return foe;
  }
  // The kind is the phase of the contact, and the system treats the phases differently: an enemy
  // hurts by a lasting collision but not as a trigger that is entered (see the case NoShot).
  void Meet(E& attacker, Flag kind) {
    Touch(hero, attacker, kind, &E::isEnemyTrigger);
    Pass();
  }
  double Pending() const { return PendingDamage(hero); }
};

// Given a touch by somebody with a damage of 40: how much of it waits on the hero, and whether that was his end.
struct TouchCase {
  const char* name;
  void (E::*kind)(bool);
  std::vector<void (E::*)(bool)> attacker;
  double damage;
  bool isOver = false;
  // Runs before the attacker exists, so it can only prepare the game, not the attacker. By default
  // it changes nothing.
  std::function<void(GameContext& game)> given = [](GameContext&) {};
};
class TouchTest : public EnemyHitSystemTest, public testing::WithParamInterface<TouchCase> {};

TEST_P(TouchTest, HurtsTheHero) {
  const TouchCase& each = GetParam();
  each.given(game);
  E& attacker = AddFoe({}, 40);
  for (const Flag flag : each.attacker) (attacker.*flag)(true);
  Meet(attacker, each.kind);
  EXPECT_EQ(Pending(), each.damage);
  EXPECT_EQ(attacker.gettingDestroyed(), each.isOver);
}

constexpr void (E::*kBody)(bool) = &E::isCollisionStay;
constexpr void (E::*kShot)(bool) = &E::isTriggerEnter;
constexpr void (E::*kArea)(bool) = &E::isTriggerStay;

// Each attacker has a damage of 40. The gloves leave 28 of an elite's touch, the armor leaves 38,
// and a deflect talent of 25 takes a quarter, which leaves 30. Being ranged makes a body harmless,
// but a ranged projectile still does its full damage and is then destroyed.
INSTANTIATE_TEST_SUITE_P(
    By, TouchTest,
    testing::Values(
        TouchCase{"ABody", kBody, {&E::isEnemy}, 40}, TouchCase{"AShooter", kBody, {&E::isEnemy, &E::isRanged}, 0},
        TouchCase{"AFrozenOne", kBody, {&E::isEnemy, &E::isFrozen}, 0},
        TouchCase{"ABombThatRuns", kBody, {&E::isEnemy, &E::isRunner3}, 40, true},
        TouchCase{"AnEliteInGloves",
                  kBody,
                  {&E::isEnemy, &E::isElite},
                  28,
                  false,
                  [](GameContext& game) { game.hasGlove4_2(true); }},
        TouchCase{"ABodyInArmor", kBody, {&E::isEnemy}, 38, false, [](GameContext& game) { game.hasArmor2_1(true); }},
        TouchCase{"AShotThatEnds", kShot, {&E::isProjectile, &E::isRanged}, 40, true},
        TouchCase{"AShotThatStays", kShot, {&E::isProjectile}, 40}, TouchCase{"NoShot", kShot, {&E::isEnemy}, 0},
        TouchCase{"ADeflectedShot",
                  kShot,
                  {&E::isProjectile},
                  30,
                  false,
                  [](GameContext& game) { game.ReplaceTalentDeflect(25); }},
        TouchCase{"AnArea", kArea, {&E::isProjectile}, 40}),
    [](const auto& info) { return info.param.name; });

TEST_F(EnemyHitSystemTest, WhatHasNoDamageHurtsNobody) {
  // Made without AddFoe, so that it has no damage component at all rather than a damage of 0.
  Meet(Add({1, 0, 0}), &E::isCollisionStay);  // touches something that does no damage, such as a shrine
  EXPECT_EQ(Pending(), 0);
}

TEST_F(EnemyHitSystemTest, OneWaspStingsForItsFlock) {
  const auto sting = [this](bool isWasp) {
    E& wasp = AddFoe({&E::isEnemy}, 40);
    wasp.isSwarm(isWasp);
    // Each wasp gets data of its own, so the flock's limit can't come from wasps sharing one
    // object.
    if (isWasp) wasp.AddEnemyData(std::make_shared<EnemyData>());
    Touch(hero, wasp, &E::isCollisionStay, &E::isEnemyTrigger);
  };
  for (int i = 0; i < 30; i++) sting(true);
  sting(false);  // the hero is also hurt by others
  // All 31 touches are handled in this one pass: the 30 wasps count as one sting of 40, and the
  // other enemy adds his own 40.
  Pass();
  EXPECT_EQ(Pending(), 80);
  // A quarter of a second later the flock may sting again. Nothing has cleared the damage in
  // between, so the new 40 comes on top of the 80.
  SetTime(state.time().value + 0.25f);
  sting(true);
  Pass();
  EXPECT_EQ(Pending(), 120);
}

TEST_F(EnemyHitSystemTest, WhatLiesOnTheGroundHurtsNowAndThen) {
  struct Case {
    const char* name;
    Flag kind;
    float seconds;
  };
  const Case cases[] = {{"laser", &E::isEnemyLaser, 0.2f},        {"moving zone", &E::isEnemyMovingZones, 0.3f},
                        {"orb", &E::isEnemyOrbs, 0.2f},           {"aura", &E::isEnemyAura, 0.2f},
                        {"poison", &E::isEnemyPoisonZone, 0.2f},  {"beam", &E::isEnemyRangeLaser, 0.2f},
                        {"anything else", &E::isProjectile, 0.2f}};
  StateCleanupSystems cleanups(Contexts::sharedInstance());
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    E& area = AddFoe({each.kind}, 7);
    // For the laser with its 0.2 seconds: a touch at 10.00 hurts, those at 10.01 and 10.19 don't,
    // and the one at 10.21 hurts again.
    for (const auto& [after, damage] :
         {std::pair(0.0f, 7), {0.01f, 0}, {each.seconds - 0.01f, 0}, {each.seconds + 0.01f, 7}}) {
      SetTime(10 + after);
      // Clears the damage of the touch before, so that each expectation sees only what its own
      // touch did.
      cleanups.Cleanup();
      Meet(area, &E::isTriggerStay);
      EXPECT_EQ(Pending(), damage) << after;
    }
    // Goes far beyond the wait and cleans up, so that nothing left from this area holds back the
    // next kind, whose touches begin at 10 again.
    SetTime(20);
    cleanups.Cleanup();
  }
}

TEST_F(EnemyHitSystemTest, ADodgedShotEndsTheBuffForNotBeingHit) {
  game.hasBoot1_1(true);
  hero.ReplaceDodge(1);
  hero.ReplaceBonusDodge(25);
  game.ReplaceZadaNoHitBuff(11, 3);
  // The dodge keeps all 40 away, yet it has a price: the bonus dodge falls from 25 to 10, and the
  // buff loses its stacks although the hero wasn't hurt.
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
  // This shot crosses the hero's way at a right angle, so it simply hurts him. The next one comes
  // almost straight against his direction and is thrown back, which is why the pending damage
  // stays at 4.
  meet({1, 0, 0});
  EXPECT_EQ(Pending(), 4);
  meet({0.2f, -0.98f, 0});
  EXPECT_EQ(Pending(), 4);
  const auto answer = game.GetGroup(GameMatcher::Prefab).Single();
  EXPECT_EQ(answer->prefab().name, "ReflectedProjectile");
  EXPECT_EQ(answer->damage().value, 400);
  // The answer flies where the hero is heading, not back along the shot's path, which would be
  // (-0.2, 0.98).
  EXPECT_EQ(answer->direction().value, Vec3(0, 1, 0));
}

TEST_F(EnemyHitSystemTest, TheClosestEnemyPaysForIt) {
  game.hasArmor2_1(true);
  game.hasArmor2_2(true);
  game.hasGlove3_1(true);
  game.hasGlove3_2(true);
  // The attacker stands at a distance of 1 and the other enemy at 2. The one who pays is found by
  // the mark set below, not by measuring who is nearer.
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
  // The mark was taken from the enemy first, so the box is now the only one to bear it when the
  // same attacker touches again.
  E& box = Add({2, 0, 0});
  box.isClosestEnemy(true);
  Meet(attacker, &E::isCollisionStay);
  EXPECT_FALSE(box.hasKnockback());
}

TEST_F(EnemyHitSystemTest, ABossMayKillAtTheFirstTouch) {
  game.ReplaceGameplayDebuff(GameplayDebuff::OneShot);
  E& attacker = AddFoe({&E::isEnemy, &E::isBoss}, 1);
  // Invulnerability also holds off the deadly touch. It must be removed below before the rule can
  // show.
  hero.AddInvulnerable(9, 5);
  Meet(attacker, &E::isCollisionStay);
  EXPECT_EQ(hero.health().value, 100);
  hero.RemoveInvulnerable();
  Meet(AddFoe({&E::isEnemy, &E::isBoss, &E::isRanged}, 1), &E::isCollisionStay);  // a shooter hurts nobody by its touch
  Meet(AddFoe({&E::isEnemy}, 1), &E::isCollisionStay);                            // the boss's company only hurts
  // Ordinary damage only waits on the hero here, so a loss of health at this point would mean that
  // the deadly rule had been applied to the wrong attacker.
  EXPECT_EQ(hero.health().value, 100);
  Meet(attacker, &E::isCollisionStay);
  EXPECT_EQ(hero.health().value, 0);
  EXPECT_EQ(state.GetGroup(GameStateMatcher::Proc).Single()->proc().str, "ingame_floating_oneShot");
}

}  // namespace
