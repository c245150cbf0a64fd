/*
 * Checks variants of boss attacks that are switched on by single values: spokes and swings of the
 * laser, openings and bounces of rings, bombs around someone or along a charge. Skills are started
 * with Begin on a boss whose values AddBossWho has changed, while rings are thrown directly
 * through BossSkills::ThrowRing. The tests then read places, angles and directions of what was
 * thrown and compare them with the geometry that the values call for.
 */
#include <algorithm>
#include <cmath>

#include "engine/physics/Body.h"
#include "run/bosses/BossFight.h"
#include "run/bosses/BossSkill.h"
#include "run/state/EnemyData.h"

using engine::Vec2;
using engine::Vec3;
using E = GameEntity;
using M = GameMatcher;

namespace {

// Attacks that only some bosses have, by values that others leave out.
class TricksTest : public BossFight {
 protected:
  TricksTest() { Enter(); }

  // Changes a copy of the common values and hands it to this boss, so the change stays out of what
  // EveryAttack gave. Call it before the attack begins.
  GameEntity& AddBossWho(Vec3 place, const std::function<void(BossValues&)>& change) {
    GameEntity& boss = AddBoss(place);
    const auto his = std::make_shared<BossValues>(*EveryAttack());
    change(*his);
    boss.enemyData().value->attacks = his;
    return boss;
  }
  static float Degrees(Vec3 way) { return glm::degrees(std::atan2(way.y, way.x)); }
  // The smaller angle between two directions, from 0 to 180, whichever way round: 350 and 10 are
  // 20 apart, not 340.
  static float Between(float one, float other) { return std::abs(std::remainder(one - other, 360.0f)); }
};

TEST_F(TricksTest, ALaserMayHaveSpokes) {
  GameEntity& boss = AddBossWho({-5, 0, 0}, [](BossValues& his) { his.laser.beams = 4; });
  Begin(boss, &E::isEnemyLaser, "EnemyLaser");
  // Long enough for the beams to be out. Five seconds later they must be gone and the boss free
  // for something else.
  StepSeconds(2.5);
  const auto beams = Thrown(M::EnemyLaser);
  ASSERT_EQ(beams.size(), 4);
  for (size_t i = 1; i < 4; i++) {
    const float turned = beams[i]->rigidbody().value->Angle() - beams[i - 1]->rigidbody().value->Angle();
    // Four beams share the full circle, so neighbours are 90 apart. Between also takes care of a
    // pair whose angles pass 360.
    EXPECT_NEAR(Between(turned, 0), 90, 0.1f);
  }
  StepSeconds(5);
  EXPECT_TRUE(Thrown(M::EnemyLaser).empty());
  EXPECT_TRUE(boss.isReady());
}

TEST_F(TricksTest, ALaserThatSwingsNeverComesBehindItsBoss) {
  GameEntity& boss = AddBossWho({-5, 4, 0}, [](BossValues& his) { his.laser.turn = 157, his.laser.swing = 1; });
  const float toHero = Degrees(hero().position().value - boss.position().value);
  Begin(boss, &E::isEnemyLaser, "EnemyLaser");
  // Both start at the hero's direction, 0, and widen with the beam. A swing to just one side would
  // leave the other at 0 and fail.
  float least = 0, most = 0;
  while (!boss.isReady()) {
    Step();
    // There is no beam before it is fired or after it has ended, while the boss is still busy.
    if (Thrown(M::EnemyLaser).empty()) continue;
    const float away = std::remainder(Thrown(M::EnemyLaser)[0]->rigidbody().value->Angle() - toHero, 360.0f);
    least = std::min(least, away), most = std::max(most, away);
  }
  EXPECT_NEAR(most, 50, 6);
  EXPECT_NEAR(least, -50, 6);
}

TEST_F(TricksTest, ARingMayHaveAnOpening) {
  const GameEntity& boss = AddBoss({0, 12, 0});
  BossSkills::ThrowRing(boss, {.shots = 28, .size = 1, .speed = {6, 6}, .opening = 80, .damage = 1});
  std::vector<float> ways;
  for (const E* shot : Thrown(M::BossSkill)) ways.push_back(Degrees(shot->direction().value));
  ASSERT_EQ(ways.size(), 28);
  std::ranges::sort(ways);
  // The gap across the point where the angles wrap, from the last back round to the first. The
  // loop covers just the gaps in between.
  float widest = ways.front() + 360 - ways.back();
  for (size_t i = 1; i < ways.size(); i++) widest = std::max(widest, ways[i] - ways[i - 1]);
  // The opening takes 80 of 360 degrees and 28 shots share the other 280, 10 apart. They have 27
  // gaps among them, 270 in all, so 90 are left: the opening and one more step.
  EXPECT_NEAR(widest, 90, 0.1f);
}

TEST_F(TricksTest, ARingMayCloseAroundTheHero) {
  const GameEntity& boss = AddBoss({0, 12, 0});
  BossSkills::ThrowRing(boss, {.shots = 9, .size = 1, .speed = {6, 6}, .around = 8, .damage = 1});
  const Vec3 place = hero().position().value;
  for (const E* shot : Thrown(M::BossSkill)) {
    // From the shot to the hero. It must be as long as the radius and point where the shot flies,
    // so the ring closes in on him.
    const Vec3 way = place - shot->position().value;
    EXPECT_NEAR(glm::length(way), 8, 0.01f);
    EXPECT_LT(Between(Degrees(way), Degrees(shot->direction().value)), 0.1f);
  }
}

TEST_F(TricksTest, ARingMayComeBackFromTheCage) {
  GameEntity& cage = *game.CreateEntity();
  cage.isBossCage(true);
  cage.AddSize(1);
  cage.AddPosition(Vec3(0));
  cage.AddPrefab("BossCage");
  hero().rigidbody().value->SetPosition({14, 14});
  const GameEntity& boss = AddBoss({0, 0, 0});
  BossSkills::ThrowRing(boss, {.shots = 4, .size = 1, .speed = {10, 10}, .lifetime = 3, .bounces = true, .damage = 1});
  // At a speed of 10 a shot has flown 24 by now, more than the 15 from the middle to the wall, so
  // one that is still inside must have turned back.
  StepSeconds(2.4);
  const auto shots = Thrown(M::Bouncer);
  ASSERT_FALSE(shots.empty());
  for (const E* shot : shots) {
    EXPECT_TRUE(shot->isBounced());
    EXPECT_LT(std::max(std::abs(shot->position().value.x), std::abs(shot->position().value.y)), 15);
  }
  // Makes 3.2 seconds in all, just past the lifetime of 3.
  StepSeconds(0.8);
  EXPECT_TRUE(Thrown(M::Bouncer).empty()) << "or they would fill the cage";
}

TEST_F(TricksTest, BombsMayLieAroundWhoeverItIs) {
  for (const BombsAround around : {BombsAround::BOSS, BombsAround::HERO}) {
    GameEntity& boss = AddBossWho({3, 8, 0}, [around](BossValues& his) {
      his.bombs.around = around;
      // Pairs of a number and a radius: 9 bombs at 9 and 15 at 16, 24 in all. The check below
      // counts on the inner ring coming first.
      his.bombs.rings = engine::List<engine::IVec2>{{9, 9}, {15, 16}};
    });
    const Vec3 middle = (around == BombsAround::BOSS ? boss : hero()).position().value;
    Begin(boss, &E::isEnemyBombs, "EnemyBombs");
    const auto bombs = Thrown(M::EnemyBombs);
    ASSERT_EQ(bombs.size(), 24);
    for (size_t i = 0; i < bombs.size(); i++) {
      EXPECT_NEAR(glm::distance(bombs[i]->position().value, middle), i < 9 ? 9 : 16, 0.1f);
    }
    // His bombs must be gone before the next round, which again expects exactly 24.
    boss.gettingDestroyed(true);
    Step(3);
  }
}

TEST_F(TricksTest, ABossMayLoseBombsOnItsWay) {
  GameEntity& boss =
      AddBossWho({-20, 0, 0}, [](BossValues& his) { his.charge.trail.size = 4, his.charge.trail.damage = 2; });
  Begin(boss, &E::isEnemyCharge);
  StepSeconds(1.4);
  const auto bombs = Thrown(M::EnemyBombs);
  ASSERT_GE(bombs.size(), 4);
  for (size_t i = 0; i < bombs.size(); i++) {
    EXPECT_NEAR(bombs[i]->damage().value, 2 * kDamage, 0.01);
    if (i > 0) {
      // One bomb for each 4 of the way. At the charge's speed of 28 a step of 1/60 s covers almost
      // 0.5, so a bomb may fall a little late, which the tolerance allows.
      EXPECT_NEAR(glm::distance(bombs[i]->position().value, bombs[i - 1]->position().value), 4, 0.7f);
    }
  }
}

}  // namespace
