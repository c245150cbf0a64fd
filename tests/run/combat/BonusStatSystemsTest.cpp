#include "run/combat/BonusStatSystems.h"
#include "run/combat/CombatTest.h"

namespace {

class BonusStatSystemsTest : public CombatTest {
 protected:
  BonusStatSystemsTest() {
    Use<BonusCooldownReductionSystem, BonusCritChanceSystem, BonusDamageMultiplierSystem, BonusDodgeSystem,
        BonusLootRadiusSystem, BonusMovementSpeedSystem>();
  }
};

TEST_F(BonusStatSystemsTest, BaseAndBonusMakeWhatCounts) {
  hero.AddBaseDodge(50), hero.AddBonusDodge(25);  // more than he can have
  hero.AddBaseCooldownReduction(15), hero.AddBonusCooldownReduction(-10);
  hero.AddBaseCritChance(70), hero.AddBonusCritChance(40);
  hero.AddBaseDamageMultiplier(2), hero.AddBonusDamageMultiplier(1.5f);
  hero.AddBaseMovementSpeed(4), hero.AddBonusMovementSpeed(1.25f);
  hero.AddBaseLootRadius(100), hero.AddBonusLootRadius(1);
  Pass();
  EXPECT_FLOAT_EQ(hero.dodge().value, 0.6f);
  EXPECT_FLOAT_EQ(hero.cooldownReduction().value, 0.05f);
  EXPECT_FLOAT_EQ(hero.critChance().value, 110);
  EXPECT_EQ(hero.damageMultiplier().value, 3);
  EXPECT_FLOAT_EQ(hero.speed().value, 5);
  // A new base value counts once the bonus is written.
  hero.ReplaceBaseLootRadius(200);
  Pass();
  EXPECT_FLOAT_EQ(hero.lootRadius().value, 100);
  hero.ReplaceBonusLootRadius(1);
  Pass();
  EXPECT_FLOAT_EQ(hero.lootRadius().value, 200);
}

}  // namespace
