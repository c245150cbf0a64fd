/*
 * Fires the basic attacks of a boss with fixed values and checks what comes of them: number,
 * speed, direction and damage of the shots, and who may still fire while shots are in the air or
 * after a boss has gone. A test places a boss with AddBoss, sets off one attack with Attack, lets
 * frames pass and reads the projectiles through Thrown. The expected numbers follow from
 * EveryAttack and kDamage, so whoever changes those has to change them here too.
 */
#include "run/bosses/BossFight.h"
#include "run/state/BossValues.h"

using engine::Vec3;
using E = GameEntity;
using M = GameMatcher;

namespace {

class BasicAttacksTest : public BossFight {
 protected:
  BasicAttacksTest() { Enter(); }
};

TEST_F(BasicAttacksTest, ShotsFlyToTheHero) {
  struct Case {
    const char* name;
    Flag attack;
    ecs::Component<E> flag;
    size_t least, most;
    double damage;
    float slowest, fastest, jitter;
  };
  // Damage is kDamage times the part in EveryAttack: 10 * 0.5 = 5 for the minigun, 10 * 0.2857143
  // = 10 / 3.5 for the shotgun.
  const Case cases[] = {
      {"minigun", &E::isMinigun, M::Minigun, 1, 1, 5, 9, 9, 0.45f},
      {"shotgun", &E::isShotgun, M::Shotgun, 10, 13, 10 / 3.5, 6, 10, 0.6f},
  };
  GameEntity& boss = AddBoss({0, 7, 0});
  for (const Case& each : cases) {
    Attack(boss, each.attack);
    const auto shots = Thrown(each.flag);
    EXPECT_GE(shots.size(), each.least) << each.name;
    EXPECT_LE(shots.size(), each.most) << each.name;
    for (const GameEntity* shot : shots) {
      EXPECT_TRUE(shot->isRanged() && shot->isBossSkill()) << each.name;
      EXPECT_NEAR(shot->damage().value, each.damage, 1e-4) << each.name;
      EXPECT_GE(shot->speed().value, each.slowest) << each.name;
      EXPECT_LE(shot->speed().value, each.fastest) << each.name;
      const Vec3 way = shot->direction().value;  // the hero stands still: the shot may only miss by its jitter
      // With a jitter of 0.45 at least 0.55 of the way still points at the hero, so the slope
      // stays below 0.45 / 0.55 = 0.82; with 0.6 it may reach 1.5.
      EXPECT_LE(std::abs(way.x / way.y), each.jitter / (1 - each.jitter) + 0.01f) << each.name;
      EXPECT_LT(way.y, 0) << each.name;
    }
    Step(5);
    EXPECT_EQ(Thrown(each.flag).size(), shots.size()) << "it fires once";
  }
}

TEST_F(BasicAttacksTest, EachAttackHurtsAsItsKindSays) {
  const std::shared_ptr<const BossValues> all = EveryAttack();
  const BossValues& values = *all;
  struct Case {
    const char* name;
    Flag flag;
    double part;
    const char* look = nullptr;  // the look of a special skill
  };
  const Case cases[] = {
      {"minigun", &E::isMinigun, values.minigun.damage},
      {"shotgun", &E::isShotgun, values.shotgun.damage},
      {"bouncer", &E::isBouncer, values.bouncer.damage},
      {"chaser", &E::isChaser, values.chaser.damage},
      {"laser", &E::isEnemyLaser, values.laser.damage, "EnemyLaser"},
      {"bombs", &E::isEnemyBombs, values.bombs.damage, "EnemyBombs"},
      {"rings", &E::isEnemyCircularProjectiles, values.circularProjectiles.ring.damage, "EnemyProjectile"},
      {"zones", &E::isEnemyMovingZones, values.movingZones.damage, "EnemyMovingZones"},
      {"splitting", &E::isEnemySplittingProjectiles, values.splittingProjectiles.damage,
       "EnemySplittingProjectile"}};  // its pieces stay
  for (const Case& each : cases) {
    GameEntity& boss = AddBoss({0, 7, 0});
    // An entry with a look is a special skill and needs Begin; the cast gives both branches the
    // type void, as Attack returns nothing.
    each.look ? void(Begin(boss, each.flag, each.look)) : Attack(boss, each.flag);
    const auto thrown = game.GetGroup(M::AllOf({M::Projectile, M::Damage}).NoneOf({M::Destroyed}));
    // A special skill may take a while until something that hurts is there, so the wait ends with
    // the first such projectile or after 300 frames.
    for (int i = 0; i < 300 && thrown.Count() == 0; i++) Step();
    EXPECT_GT(thrown.Count(), 0) << each.name;
    for (const GameEntity* one : thrown.All()) EXPECT_NEAR(one->damage().value, kDamage * each.part, 1e-4) << each.name;
    // The skill and attack entities go as well as their shots, or the next case would find damage
    // that belongs to this one.
    for (GameEntity* one : game.GetGroup(M::AnyOf({M::Projectile, M::BossSkill, M::BossBasicAttack})).Copy())
      one->gettingDestroyed(true);
    boss.gettingDestroyed(true);
    Step(3);
  }
}

TEST_F(BasicAttacksTest, FifteenBouncersAreThereWhoeversTheyAre) {
  GameEntity& one = AddBoss({0, 7, 0});
  GameEntity& other = AddBoss({7, 0, 0});
  Attack(one, &E::isBouncer);
  Attack(other, &E::isBouncer);
  // Two attacks give 15 bouncers, not 30: an attack only adds what is missing, whichever boss
  // threw the others.
  EXPECT_EQ(Thrown(M::Bouncer).size(), 15);
  Thrown(M::Bouncer)[3]->gettingDestroyed(true);
  Step(2);
  EXPECT_EQ(Thrown(M::Bouncer).size(), 14) << "he fires when he is told to, not while he is in the air";
  Attack(other, &E::isBouncer);
  EXPECT_EQ(Thrown(M::Bouncer).size(), 15);

  hero().isCounterspelling(true);
  Thrown(M::Bouncer)[3]->gettingDestroyed(true);
  Step(2);
  Attack(other, &E::isBouncer);
  EXPECT_EQ(Thrown(M::Bouncer).size(), 14) << "each new one would fly back into the boss at once";
}

TEST_F(BasicAttacksTest, ChasersLeaveToBothSidesAndCurlIn) {
  GameEntity& boss = AddBoss({0, 9, 0});
  Attack(boss, &E::isChaser);
  const auto chasers = Thrown(M::Chaser);
  ASSERT_EQ(chasers.size(), 6);
  // All six chasers exist from the first frame, but one gets its position only when it leaves, 0.4
  // seconds after the one before.
  const auto countReleased = [&] {
    return std::count_if(chasers.begin(), chasers.end(), [](const E* e) { return e->hasPosition(); });
  };
  Step(2);
  EXPECT_EQ(countReleased(), 1);
  StepSeconds(0.4);
  EXPECT_EQ(countReleased(), 2);
  EXPECT_LT(chasers[0]->direction().value.x * chasers[1]->direction().value.x, 0);
  // It starts at 20 and loses 10 a second: about 16 after 0.4 seconds, and 9, where the slowing
  // ends, after 1.1.
  EXPECT_GT(chasers[0]->speed().value, 14);
  StepSeconds(0.7);
  EXPECT_EQ(chasers[0]->speed().value, 9);
  hero().ReplaceHealth(1e6);
  StepSeconds(4);
  EXPECT_LT(hero().health().value, 1e6) << "one has found him";
}

TEST_F(BasicAttacksTest, ChasersDontLeaveFromTheAir) {
  GameEntity& boss = AddBoss({0, 9, 0});
  Attack(boss, &E::isChaser);
  boss.isUntargetable(true);
  StepSeconds(1);
  const auto chasers = Thrown(M::Chaser);
  EXPECT_EQ(std::ranges::count_if(chasers, &E::hasPosition), 0);
  boss.isUntargetable(false);
  Step();
  // Three were due in that second, at 0, 0.4 and 0.8, and they leave together as soon as he can be
  // hit again.
  EXPECT_EQ(std::ranges::count_if(chasers, &E::hasPosition), 3);
}

TEST_F(BasicAttacksTest, ChasersOfADeadBossDontWaitForEver) {
  GameEntity& dead = AddBoss({0, 9, 0});
  GameEntity& other = AddBoss({9, 0, 0});
  Attack(dead, &E::isChaser);
  StepSeconds(0.1);
  dead.gettingDestroyed(true);
  Step(2);
  // The five that still waited go with their boss.
  EXPECT_EQ(Thrown(M::Chaser).size(), 1) << "the one that has left flies on";
  Attack(other, &E::isChaser);
  StepSeconds(0.1);
  // Index 0 is the survivor of the dead boss, index 1 the first chaser of the other one, which
  // must not queue behind those that never left.
  EXPECT_TRUE(Thrown(M::Chaser)[1]->hasPosition());
}

}  // namespace
