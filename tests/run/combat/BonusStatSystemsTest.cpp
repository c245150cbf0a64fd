/*
 * Checks how a base and a bonus value of the hero become the one that counts. Some are added as
 * percentages and stop at 0.6, some are added plainly, others are multiplied. The systems answer
 * to written values, so each check writes first, passes once and then reads.
 */
#include "run/combat/BonusStatSystems.h"
#include "run/combat/CombatTest.h"

namespace {

using E = GameEntity;

class BonusStatSystemsTest : public CombatTest {
 protected:
  BonusStatSystemsTest() {
    Use<BonusCooldownReductionSystem, BonusCritChanceSystem, BonusDamageMultiplierSystem, BonusDamageReductionSystem,
        BonusDodgeSystem, BonusHpRegenSystem, BonusLootRadiusSystem, BonusMovementSpeedSystem,
        BonusXpMultiplierSystem>();
  }
  template <auto kBase, auto kBonus, auto kEffective>
  double Given(float base, float bonus) {
    (hero.*kBase)(base);
    (hero.*kBonus)(bonus);
    Pass();
    return (hero.*kEffective)().value;
  }
};

// GIVEN(Dodge, dodge, 15, -10) writes 15 and -10, passes once and reads `dodge`: (15 - 10) / 100 =
// 0.05.
#define GIVEN(Name, effective, base, bonus) \
  Given<&E::ReplaceBase##Name, &E::ReplaceBonus##Name, &E::effective>(base, bonus)

TEST_F(BonusStatSystemsTest, BaseAndBonusMakeWhatCounts) {
  // Filled from top to bottom on the same hero. Only numbers are kept, so later cases can
  // overwrite what earlier ones wrote. With 50 and 25 the sum would be 0.75, but 0.6 is the limit.
  const struct {
    const char* name;
    double effective, expected;
  } cases[] = {
      {"a share of both", GIVEN(CooldownReduction, cooldownReduction, 5, 10), 0.15},
      {"a bonus below nothing", GIVEN(Dodge, dodge, 15, -10), 0.05},
      {"more than he can dodge", GIVEN(Dodge, dodge, 50, 25), 0.6},
      {"more than he can be spared", GIVEN(DamageReduction, damageReduction, 40, 21), 0.6},
      {"more than his cooldowns can lose", GIVEN(CooldownReduction, cooldownReduction, 0, 90), 0.6},
      {"critical hits without a limit", GIVEN(CritChance, critChance, 70, 40), 110},
      {"regeneration", GIVEN(HpRegen, hpRegen, 0.5f, 0.25f), 0.75},
      {"damage", GIVEN(DamageMultiplier, damageMultiplier, 2, 1.5f), 3},
      {"speed", GIVEN(MovementSpeed, speed, 4, 1.25f), 5},
      {"experience", GIVEN(XpMultiplier, xpMultiplier, 1.5f, 2), 3},
      {"the radius in which he collects", GIVEN(LootRadius, lootRadius, 100, 1), 100},
  };
  for (const auto& each : cases) EXPECT_NEAR(each.effective, each.expected, 1e-6) << each.name;

  hero.ReplaceBaseLootRadius(200);
  Pass();
  EXPECT_EQ(hero.lootRadius().value, 100) << "a new base value counts once the bonus is written";
  // The bonus is the same 1 as before; writing it again is what makes 200 * 1 count.
  hero.ReplaceBonusLootRadius(1);
  Pass();
  EXPECT_EQ(hero.lootRadius().value, 200);
}

}  // namespace
