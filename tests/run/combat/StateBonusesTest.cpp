#include "run/combat/CombatTest.h"
#include "run/combat/StateBonuses.h"
#include "run/world/FloatingText.h"

namespace {

class StateBonusesTest : public CombatTest {
 protected:
  StateBonusesTest() {
    Use<StateBonusSystem>();
    hero.AddBonusDodge(3);
    hero.AddBonusDamageReduction(0);
    hero.AddBonusMovementSpeed(1.5f);
  }
  int CountTold(int type) {
    int count = 0;
    for (const GameStateEntity* each : state.GetGroup(GameStateMatcher::Proc).All()) count += each->proc().type == type;
    return count;
  }
};

// It begins and ends with the state, and nothing of it stays.
TEST_F(StateBonusesTest, LastAsLongAsTheStateThatBringsThem) {
  game.hasArmor1_1(true);
  game.hasBoot2_1(true);
  for (int i = 1; i <= 2; i++) {
    state.hasLowHp(true);
    Pass(3);
    EXPECT_EQ(hero.bonusDodge().value, 8);
    EXPECT_FLOAT_EQ(hero.bonusMovementSpeed().value, 1.65f);
    EXPECT_EQ(hero.bonusDamageReduction().value, 0);  // he hasn't that perk
    EXPECT_EQ(CountTold(ProcType::Gained), i);
    state.hasLowHp(false);
    Pass(3);
    EXPECT_EQ(hero.bonusDodge().value, 3);
    EXPECT_FLOAT_EQ(hero.bonusMovementSpeed().value, 1.5f);
    EXPECT_EQ(CountTold(ProcType::Lost), i);
  }
}

TEST_F(StateBonusesTest, BuffsAreForEverybodyAndSituationsForWhoHasAPerk) {
  state.isOverwhelmed(true);
  game.isBerserkBuff(true);
  Pass();
  EXPECT_EQ(hero.bonusDodge().value, 3);
  EXPECT_EQ(hero.bonusMovementSpeed().value, 3);
  EXPECT_EQ(CountTold(ProcType::Gained), 1);
}

}  // namespace
