#include "run/RunGame.h"

namespace {

class SkillUpdatesTest : public RunGame {};

TEST_F(SkillUpdatesTest, WhatHeGainsIsInAllThatHeHas) {
  Play();
  Step(2);
  GameEntity& spell = *game.GetGroup(GameMatcher::AllOf({GameMatcher::Active, GameMatcher::Level})).Single();
  const double damage = spell.damage().value;
  const float cooldown = spell.cooldown().value, crit = spell.critChance().value;
  GameEntity& gem = *game.CreateEntity();
  gem.isXp(true);
  gem.AddXpAmount(1);
  gem.AddPosition({15, 0, 0});
  gem.AddPhysicsPrefab("run/physics/gem");
  Step();
  game.isUlti(true);
  GameEntity& ulti = *game.ultiEntity();
  ulti.ReplaceBaseCooldown(50);
  ulti.ReplaceBaseCritChance(4);
  hero().ReplaceBonusDamageMultiplier(hero().bonusDamageMultiplier().value * 2);
  hero().ReplaceBonusCooldownReduction(hero().bonusCooldownReduction().value + 20);
  hero().ReplaceBonusCritChance(hero().bonusCritChance().value + 7);
  hero().ReplaceBaseLootRadius(100);
  hero().ReplaceBonusLootRadius(3);
  Step();
  EXPECT_DOUBLE_EQ(spell.damage().value, 2 * damage);
  EXPECT_NEAR(spell.cooldown().value, 0.8f * cooldown, 1e-5);
  EXPECT_FLOAT_EQ(spell.critChance().value, crit + 7);
  EXPECT_FLOAT_EQ(ulti.cooldown().value, 50 * (1 - hero().cooldownReduction().value));
  EXPECT_FLOAT_EQ(ulti.critChance().value, 4 + hero().critChance().value);
  EXPECT_FLOAT_EQ(gem.physicsGO().gameObject->LocalScale().x, 4);
}

}  // namespace
