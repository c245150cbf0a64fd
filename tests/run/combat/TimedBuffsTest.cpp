/*
 * Checks that starting a timed buff again prolongs the one entity it has, even one already marked
 * for destruction.
 */
#include "run/combat/CombatTest.h"
#include "run/combat/TimedBuffs.h"

namespace {

TEST_F(CombatTest, ABuffThatBeginsAgainOnlyLastsLonger) {
  SetTime(10);
  StartBuff(TimedBuff::DoubleDamage, 8);
  game.doubleDamageBuffEntity()->gettingDestroyed(true);  // the buff runs out in this frame
  SetTime(15);
  StartBuff(TimedBuff::DoubleDamage, 8);
  EXPECT_EQ(game.GetGroup(GameMatcher::DoubleDamageBuff).Count(), 1);
  // Counted from the second start: 15 + 8 = 23.
  EXPECT_EQ(game.doubleDamageBuffEntity()->endTime().value, 23);
  EXPECT_FALSE(game.doubleDamageBuffEntity()->gettingDestroyed());
}

}  // namespace
