#include "engine/core/Time.h"
#include "player/skills/Buffs.h"
#include "run/combat/CombatTest.h"
#include "run/flow/GameConfigData.h"
#include "run/spells/PassiveSkills.h"

namespace {

class PassiveSkillsTest : public CombatTest {
 protected:
  PassiveSkillsTest() {
    Contexts::sharedInstance().config.ReplaceGameConfig(config);
    hero.AddBonusDamageMultiplier(2);
    hero.AddBonusDodge(7);
    hero.AddBonusHpRegen(0);
    hero.AddBaseMaxHealth(100);
    Use<DamageBuffLevelUpSystem, DodgeLevelUpSystem, HPRegenLevelUpSystem, MaxHPLevelUpSystem>();
  }
  GameEntity& AddSkill(const char* name, Flag flag, std::initializer_list<float> values) {
    const auto data = std::make_shared<PassiveSkillData>();
    data->value = values;
    data->maxLevel = static_cast<int>(values.size());
    config->passiveSkillDatas[name] = data;
    GameEntity& skill = *game.CreateEntity();
    (skill.*flag)(true);
    skill.AddName(name);
    return skill;
  }
  void Raise(GameEntity& skill, int level) {
    skill.ReplaceLevel(level);
    Pass();
  }
  std::shared_ptr<GameConfigData> config = std::make_shared<GameConfigData>();
};

TEST_F(PassiveSkillsTest, ALevelReplacesTheOneBefore) {
  GameEntity& damage = AddSkill("DamageBuff", &GameEntity::isDamageBuffSkill, {10, 25, 50, 75});
  damage.isFirstLevel(true);
  Raise(damage, 0);
  EXPECT_FLOAT_EQ(hero.bonusDamageMultiplier().value, 2.2f);
  EXPECT_FALSE(damage.isFirstLevel() || damage.isMaxed());
  Raise(damage, 1);
  EXPECT_FLOAT_EQ(hero.bonusDamageMultiplier().value, 2.5f);
  hero.ReplaceBonusDamageMultiplier(5);  // others change it, too
  Raise(damage, 3);                      // a chest can give two at once
  EXPECT_FLOAT_EQ(hero.bonusDamageMultiplier().value, 7);
  EXPECT_TRUE(damage.isMaxed());
}

TEST_F(PassiveSkillsTest, AContinuedRunHasAllOfALevelAtOnce) {
  GameEntity& dodge = AddSkill("Dodge", &GameEntity::isDodgeSkill, {4, 8, 12, 16});
  dodge.isFirstLevel(true);
  Raise(dodge, 2);
  EXPECT_FLOAT_EQ(hero.bonusDodge().value, 19);
  Raise(dodge, 3);
  EXPECT_FLOAT_EQ(hero.bonusDodge().value, 23);
}

TEST_F(PassiveSkillsTest, MoreHealthComesAtOnceAndKeepsTheBlessing) {
  GameEntity& health = AddSkill("MaxHP", &GameEntity::isMaxHPSkill, {10, 20});
  hero.ReplaceHealth(40);
  Raise(health, 0);
  EXPECT_NEAR(hero.maxHealth().value, 110, 1e-4);
  EXPECT_NEAR(hero.health().value, 50, 1e-4);
  hero.isHealthBlessing(true);
  hero.ReplaceMaxHealth(165);
  Raise(health, 1);
  EXPECT_NEAR(hero.maxHealth().value, 180, 1e-4);
  EXPECT_NEAR(hero.health().value, 65, 1e-4);
}

TEST_F(PassiveSkillsTest, HealthThatGrowsNoFurtherHealsNothing) {
  GameEntity& health = AddSkill("MaxHP", &GameEntity::isMaxHPSkill, {10, 10, 5});
  hero.ReplaceHealth(40);
  Raise(health, 0);
  for (const int level : {1, 2}) {
    Raise(health, level);
    EXPECT_NEAR(hero.health().value, 50, 1e-4) << level;
  }
  EXPECT_NEAR(hero.maxHealth().value, 105, 1e-4);
}

// However short the frames are.
TEST_F(PassiveSkillsTest, HealsTheSameAtAnyFrameRate) {
  GameEntity& regeneration = AddSkill("HPRegen", &GameEntity::isHPRegenSkill, {0.05f});
  Raise(regeneration, 0);
  EXPECT_FLOAT_EQ(hero.bonusHpRegen().value, 0.005f);
  hero.AddHpRegen(0.005f);
  HPRegenActivationSystem system(Contexts::sharedInstance());
  for (const int rate : {20, 60, 240}) {
    hero.ReplaceHealth(50);
    for (int i = 0; i < 4 * rate; i++) {
      Step(1, 1.0 / rate);
      system.Execute();
    }
    EXPECT_NEAR(hero.health().value, 52, 0.02) << rate;
  }
  game.ReplaceGameplayDebuff(GameplayDebuff::Doomed);
  StepSeconds(1);
  system.Execute();
  EXPECT_NEAR(hero.health().value, 52, 0.02);
}

}  // namespace
