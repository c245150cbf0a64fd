#include "engine/data/ToJson.h"
#include "player/PlayerTest.h"
#include "player/config/GameSettings.h"
#include "player/skills/LevelTexts.h"
#include "player/skills/SkillData.h"

namespace {

class SkillDataTest : public PlayerTest {};

std::vector<float> Values(const engine::List<float>& list) { return {list.begin(), list.end()}; }

TEST_F(SkillDataTest, UpgradesFillTheLevelsAndTellWhatTheyBring) {
  WriteAsset("texts/enUS.json",
             R"({ "kind": "Translations", "texts": { "skillDesc_Spark": "A spark", "skillDesc_Damage": "+{0}% harder",
    "skillDesc_Cooldown": "{0}% sooner", "skillDesc_ProjectileCount": "{0} more", "skillDesc_CritChance": "{0} crit",
    "skillDesc_Size": "{0}% larger" } })");
  WriteAsset("spark.json", R"({ "kind": "ActiveSkillData", "id": "Spark", "maxLevel": 5, "baseDamage": 50,
    "baseCooldown": 2, "baseProjectileCount": 1, "baseSize": 2, "critChance": [0, 0, 5, 5, 5], "critDamageMultiplier": [2, 2, 2, 2, 2],
    "upgrades": [{ "level": 2, "type": "Damage", "value": 6 }, { "level": 3, "type": "Cooldown", "value": 10 },
      { "level": 3, "type": "ProjectileCount", "value": 2.9 }, { "level": 4, "type": "Cooldown", "value": 10 },
      { "level": 4, "type": "Size", "value": 50 }, { "level": 4, "type": "PierceCount", "value": 2 }, { "level": 5, "type": "CritChance", "value": 5 },
      { "level": 5, "type": "Size", "value": 50 }] })");
  const auto spark = engine::Assets::Load<ActiveSkillData>("spark");
  EXPECT_EQ(Values(spark->damage), (std::vector<float>{50, 56, 56, 56, 56}));
  EXPECT_EQ(spark->cooldown[1], 2);
  EXPECT_FLOAT_EQ(spark->cooldown[2], 1.8f);
  EXPECT_FLOAT_EQ(spark->cooldown[4], 1.6f);
  EXPECT_EQ(Values(spark->size), (std::vector<float>{2, 2, 2, 3, 4}));  // each upgrade adds half of the first value
  EXPECT_EQ(spark->projectileCount[4], 3);
  EXPECT_EQ(spark->pierceCount[2], 0);
  EXPECT_EQ(spark->pierceCount[3], 2);
  EXPECT_EQ(spark->GetDesc(0), "A spark");
  EXPECT_EQ(spark->GetDesc(1), "+12% harder");
  EXPECT_EQ(spark->GetDesc(2), "10% sooner\n2 more");
  EXPECT_EQ(spark->GetDesc(4), "0 crit\n50% larger");
  EXPECT_EQ(spark->GetDesc(5), "");
}

// Designers change either: the first level's values or its lists.
TEST_F(SkillDataTest, TheFirstLevelCanBeTakenFromTheLists) {
  for (const engine::AssetRef& each : SaveLoadManager::Refs().SkillDataRefs) {
    const auto spell = engine::Assets::Load<ActiveSkillData>(each);
    ActiveSkillData taken = *spell;
    taken.baseDamage = taken.baseCooldown = taken.baseSize = taken.baseDuration = taken.baseSpeed = -1;
    taken.baseProjectileCount = taken.basePierceCount = -1;
    taken.GetData();
    EXPECT_EQ(engine::ToJson(taken).ToText(), engine::ToJson(*spell).ToText());
  }
}

TEST_F(SkillDataTest, WhatItsLevelsLackIsAFaultOfTheData) {
  const char* const faults[] = {
      R"("maxLevel": 0)", R"("maxLevel": 2)", R"("maxLevel": 2, "critChance": [0, 0], "critDamageMultiplier": [2])",
      R"("maxLevel": 2, "critChance": [0, 0], "critDamageMultiplier": [2, 2], "upgrades": [{ "level": 1 }])",
      R"("maxLevel": 2, "critChance": [0, 0], "critDamageMultiplier": [2, 2], "upgrades": [{ "level": 3 }])"};
  for (const char* fault : faults) {
    WriteAsset("spark.json", std::string(R"({ "kind": "ActiveSkillData", "id": "Spark", )") + fault + "}");
    EXPECT_THROW(engine::Assets::Load<ActiveSkillData>("spark"), engine::Error) << fault;
  }
  WriteAsset("strength.json", R"({ "kind": "PassiveSkillData", "id": "Strength", "maxLevel": 3, "value": [5, 10] })");
  EXPECT_THROW(engine::Assets::Load<PassiveSkillData>("strength"), engine::Error);
}

TEST_F(SkillDataTest, WeaponsHitHarderAndGrowWithTheFirstFiveLevels) {
  auto& settings = orvell::OrvellFramework::Settings();
  settings.weaponSkillDamageMultiplier = 200;
  ActiveSkillData skill;
  skill.damage = {10, 10, 10, 10, 10, 10, 10};
  const struct {
    const char* name;
    bool isWeapon;
    float evolved;  // bonus in percent
    int level;
    float damage;
  } cases[] = {{"a spell", false, 150, 3, 10},       {"a new weapon", true, 100, 0, 20},
               {"the same later", true, 100, 5, 20}, {"one that grows", true, 150, 2, 24},
               {"further", true, 150, 3, 26},        {"to the sixth level", true, 150, 5, 30},
               {"and no more", true, 150, 6, 30}};
  for (const auto& each : cases) {
    skill.isInitialSkill = each.isWeapon;
    settings.evolveDamageMultiplier = each.evolved;
    EXPECT_FLOAT_EQ(skill.GetDamage(each.level), each.damage) << each.name;
  }
}

TEST_F(SkillDataTest, PassiveSkillsTellWhatALevelAdds) {
  WriteAsset("texts/enUS.json",
             R"({ "kind": "Translations", "texts": { "item_hp": "+{0}% health", "skillDesc_HPRegen": "heals {0}",
    "skillDesc_Dodge": "dodges {0}%" } })");
  PassiveSkillData skill;
  skill.value = {15, 25, 25.5f};
  skill.id = "MaxHP";
  EXPECT_EQ(skill.GetDesc(0), "+15% health");
  EXPECT_EQ(skill.GetDesc(1), "+10% health");
  EXPECT_EQ(DescribeLevels(skill, 0, 1), "+25% health") << "both at once";
  skill.id = "Dodge";
  EXPECT_EQ(skill.GetDesc(2), "dodges 0%");
  EXPECT_FLOAT_EQ(skill.GetPreviousAmount(1, true, false), 1.15f);
  EXPECT_FLOAT_EQ(skill.GetPreviousAmount(1, false, false), 15);
  EXPECT_EQ(skill.GetPreviousAmount(1, true, true), 1);
  EXPECT_EQ(skill.GetPreviousAmount(0, false, false), 0);
  skill.id = "HPRegen";
  skill.value = {0.1f, 0.2f, 0.3f, 0.32f};
  for (int level = 0; level < 4; level++) EXPECT_EQ(skill.GetDesc(level), "heals 1") << level;
  EXPECT_EQ(DescribeLevels(skill, 1, 3), "heals 3");
}

}  // namespace
