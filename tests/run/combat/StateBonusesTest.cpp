/*
 * Runs TimedChecksSystem and StateBonusSystem pass by pass and reads what they leave on the hero.
 * Each test sets a cause, such as health, perks, a crowd or a timed buff, moves the clock and
 * checks the bonuses, states or buffs that follow. The fixture starts the hero with 3 dodge and
 * 1.5 speed, the values a bonus has to return to. Proc entities in the state show how often a
 * beginning or an end was told.
 */
#include "run/combat/CombatTest.h"
#include "run/combat/StateBonuses.h"
#include "run/combat/TimedBuffs.h"
#include "run/world/FloatingText.h"

namespace {

class StateBonusesTest : public CombatTest {
 protected:
  StateBonusesTest() {
    Use<TimedChecksSystem, StateBonusSystem>();
    state.ReplaceLastTimeCheck(0);
    state.ReplaceLastDamaged(0);
    state.ReplaceLastMoved(0);
    hero.AddBonusDodge(3);
    hero.AddBonusDamageReduction(0);
    hero.AddBonusMovementSpeed(1.5f);
  }
  // Nothing here removes Proc entities, so the count runs over the whole test.
  int CountTold(int type) {
    int count = 0;
    for (const GameStateEntity* each : state.GetGroup(GameStateMatcher::Proc).All()) count += each->proc().type == type;
    return count;
  }
  void After(float seconds) {
    SetTime(state.time().value + seconds);
    Pass();
    // What was marked is destroyed only after the pass, so a bonus may need one more pass to end.
    // The copy is needed because destroying changes the group.
    for (GameEntity* gone : game.GetGroup(GameMatcher::Destroyed).Copy()) gone->Destroy();
  }
  void HaveHealth(double health) {
    hero.ReplaceHealth(health);
    After(0.2f);
  }
};

// A bonus begins and ends with its state and leaves nothing behind.
TEST_F(StateBonusesTest, LastAsLongAsTheStateThatBringsThem) {
  game.hasArmor1_1(true);
  game.hasBoot2_1(true);
  for (int i = 1; i <= 2; i++) {
    HaveHealth(20);
    After(0.2f);
    EXPECT_EQ(hero.bonusDodge().value, 8);
    EXPECT_FLOAT_EQ(hero.bonusMovementSpeed().value, 1.65f);
    EXPECT_EQ(hero.bonusDamageReduction().value, 0);  // the perk for this bonus is missing
    EXPECT_EQ(CountTold(ProcType::Gained), i);
    After(20);
    HaveHealth(100);
    After(0.2f);
    EXPECT_EQ(hero.bonusDodge().value, 3);
    EXPECT_FLOAT_EQ(hero.bonusMovementSpeed().value, 1.5f);
    EXPECT_EQ(CountTold(ProcType::Over), i);
    After(20);
  }
}

TEST_F(StateBonusesTest, WhatComesAndGoesIsSaidOnce) {
  game.hasArmor1_1(true);
  for (int i = 0; i < 10; i++) {
    // Changes 10.2 seconds apart stay quiet, while the test above, with its pauses of 20 seconds,
    // is told of each one.
    HaveHealth(i % 2 == 0 ? 20 : 100);
    After(10);
  }
  EXPECT_EQ(CountTold(ProcType::Gained), 1);
  EXPECT_EQ(CountTold(ProcType::Over), 0);
}

TEST_F(StateBonusesTest, SituationsAreForWhoHasAPerkAndBeginAtTheirEdge) {
  const auto isLowOrHigh = [this](double health) {
    HaveHealth(health);
    return std::pair(state.hasLowHp(), state.hasHighHp());
  };
  const std::pair neither(false, false), low(true, false), high(false, true);
  EXPECT_EQ(isLowOrHigh(20), neither);
  game.hasArmor1_2(true);
  game.hasAmulet1_1(true);
  hero.AddBonusCooldownReduction(0);
  EXPECT_EQ(isLowOrHigh(0), neither);  // a hero without health has fallen
  // Both limits are exclusive: 40 and 80 belong to neither state. Health returns to them to show
  // that a state also ends there.
  EXPECT_EQ(isLowOrHigh(40), neither);
  EXPECT_EQ(isLowOrHigh(39), low);
  EXPECT_EQ(isLowOrHigh(40), neither);
  EXPECT_EQ(isLowOrHigh(81), high);
  EXPECT_EQ(isLowOrHigh(80), neither);

  game.hasGlove1_1(true);
  for (int i = 0; i < 49; i++) AddEnemy({1, 0, 0});
  After(0.2f);
  EXPECT_FALSE(state.isOverwhelmed());
  GameEntity& fiftieth = AddEnemy({1, 0, 0});
  After(0.2f);
  EXPECT_TRUE(state.isOverwhelmed());
  // An enemy that is being destroyed no longer counts, which leaves 49.
  fiftieth.gettingDestroyed(true);
  After(0.2f);
  EXPECT_FALSE(state.isOverwhelmed());
}

TEST_F(StateBonusesTest, BuffsAreForEverybodyAndEnd) {
  StartBuff(TimedBuff::Berserk, 8);
  After(5);
  EXPECT_EQ(hero.bonusMovementSpeed().value, 3);
  // Started again at 5, the buff runs to 13 and not to 8, so it still holds at 12.9.
  StartBuff(TimedBuff::Berserk, 8);
  After(7.9f);
  EXPECT_EQ(hero.bonusMovementSpeed().value, 3);
  After(0.2f);
  After(0.02f);
  EXPECT_EQ(hero.bonusMovementSpeed().value, 1.5f);
  EXPECT_EQ(CountTold(ProcType::Gained), 1);
  EXPECT_EQ(CountTold(ProcType::Over), 1);
}

// The next blow can only overcharge him after ten seconds.
TEST_F(StateBonusesTest, WhoWasOverchargedCoolsDown) {
  StartBuff(TimedBuff::Overcharged, 3);
  After(2.9f);
  EXPECT_TRUE(game.isOverchargedBuff());
  EXPECT_FALSE(game.isOverchargedCooldown());
  After(0.2f);
  EXPECT_FALSE(game.isOverchargedBuff());
  EXPECT_TRUE(game.isOverchargedCooldown());
  After(9.9f);
  EXPECT_TRUE(game.isOverchargedCooldown());
  After(0.2f);
  EXPECT_FALSE(game.isOverchargedCooldown());
}

}  // namespace
