/*
 * Checks two perks that raise the hero's damage, one by growing its stacks directly and one
 * through a system that counts the fallen. Both multipliers start at 1, so a result reads as the
 * gain.
 */
#include "run/combat/CombatTest.h"
#include "run/combat/HeroPerks.h"

namespace {

class HeroPerksTest : public CombatTest {
 protected:
  HeroPerksTest() {
    hero.ReplaceBonusDamageMultiplier(1);
    hero.ReplacePermaDamage(1);
  }
};

TEST_F(HeroPerksTest, DamageForNotBeingHurtEndsWithAQuarter) {
  game.hasZada_2(true);
  for (int second = 0; second < 40; second++) ZadaStacks::Grow(game, 1.1f * static_cast<float>(second));
  EXPECT_FLOAT_EQ(hero.bonusDamageMultiplier().value, 1.25f);
}

TEST_F(HeroPerksTest, EachGreatOneCountsAlsoOfThoseWhoFallAtOnce) {
  Use<DovuGainDamageSystem>();
  game.hasDovu_2(true);
  // All of them are already falling when the single pass runs.
  for (const Flag rank : Flags{&GameEntity::isBoss, &GameEntity::isElite, &GameEntity::isSwarm}) {
    With(AddEnemy({1, 0, 0}), {rank, &GameEntity::gettingDestroyed});
  }
  Pass();
  EXPECT_FLOAT_EQ(hero.permaDamage().value, 1.1f);
}

}  // namespace
