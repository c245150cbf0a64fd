#include "player/PlayerTest.h"
#include "player/config/Configuration.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "player/progress/TalentsData.h"

namespace {

using engine::Json;
using Settings = orvell::OrvellFrameworkSettings;

class ConfigurationTest : public PlayerTest {};

TEST_F(ConfigurationTest, WhatDoesNotFitIsNotedBeforeItIsUsed) {
  const Settings& shipped = orvell::OrvellFramework::Settings();
  EXPECT_NO_THROW(CheckConfiguration(shipped));
  for (std::optional<std::string> Settings::* const field :
       {&Settings::simConfigJson, &Settings::wallConfig, &Settings::spellConfig, &Settings::featureConfig,
        &Settings::featurePriorityConfig, &Settings::heroShopConfig, &Settings::enchantedChestConfig,
        &Settings::blueprintConfig, &Settings::bossRushConfig, &Settings::rouletteConfig}) {
    for (const char* text : {"{", "[]", "0", "null"}) {
      Settings changed = shipped;
      changed.*field = text;
      EXPECT_THROW(CheckConfiguration(changed), engine::JsonError) << text;
    }
  }
  for (const auto& [key, value] : std::map<std::string, Json>{{"rewards", Json::Object()},
                                                              {"baseHealth", 0},
                                                              {"permaPowerBase", 0},
                                                              {"energyPerPlay", 1000},
                                                              {"waveDurationOverrides", Json::Object{{"1", 0}}},
                                                              {"enemyHealthMultiplier", -1}}) {
    Settings changed = shipped;
    Json economy = Json::Parse(*shipped.simConfigJson);
    economy.Set(key, value);
    changed.simConfigJson = economy.ToText();
    EXPECT_THROW(CheckConfiguration(changed), engine::JsonError) << key;
  }
  Settings changed = shipped;
  changed.wallConfig = R"({ "WallInfos": [{ "StageIndex": 4, "StageWallType": "VERTICAL", "HalfWidth": 0 }] })";
  EXPECT_THROW(CheckConfiguration(changed), engine::JsonError);
  changed = shipped;
  changed.spellConfig = R"({ "spells": { "1": [] }, "evolves": {} })";
  EXPECT_THROW(CheckConfiguration(changed), engine::JsonError);
}

// Whatever reads a text of the settings at the start belongs into the check.
TEST_F(ConfigurationTest, WhatIsAcceptedLetsEverybodyPlay) {
  Settings& settings = orvell::OrvellFramework::Settings();
  const Settings shipped = settings;
  for (const engine::FieldInfo& field : Settings::Record().Fields()) {
    if (field.type != &engine::TypeOf<std::optional<std::string>>()) continue;
    for (const char* text : {"", "{", "{}", "[]"}) {
      settings = shipped;
      *static_cast<std::optional<std::string>*>(field.In(&settings)) = text;
      try {
        CheckConfiguration(settings);
      } catch (const engine::Error&) {
        continue;
      }
      ASSERT_NO_THROW(SaveLoadManager::Initialize()) << field.name << " = " << text;
      EXPECT_GT(Saved<GearsData>().RecalculateAndGetBaseStats().maxHealth, 0) << field.name << " = " << text;
      EXPECT_FALSE(Saved<HeroesData>().IsAnyHeroEvolvable()) << field.name << " = " << text;
    }
  }
}

TEST_F(ConfigurationTest, NoCountTakesAllMemory) {
  orvell::OrvellFramework::Settings().maxPermaLevel = 2147483647;
  SaveLoadManager::Initialize();
  EXPECT_LE(Saved<TalentsData>().talentGroupData.Count(), 1000);
}

}  // namespace
