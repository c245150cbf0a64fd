#include "player/PlayerTest.h"
#include "player/config/Configuration.h"
#include "player/progress/TalentsData.h"

namespace {

class ConfigurationTest : public PlayerTest {};

TEST_F(ConfigurationTest, WhatDoesNotFitIsNotedBeforeItIsUsed) {
  using Settings = orvell::OrvellFrameworkSettings;
  const Settings& shipped = orvell::OrvellFramework::Settings();
  EXPECT_NO_THROW(CheckConfiguration(shipped));
  for (std::optional<std::string> Settings::* const field :
       {&Settings::simConfigJson, &Settings::wallConfig, &Settings::spellConfig, &Settings::featureConfig,
        &Settings::featurePriorityConfig, &Settings::heroShopConfig, &Settings::enchantedChestConfig,
        &Settings::blueprintConfig, &Settings::bossRushConfig}) {
    for (const char* text : {"{", "[]", "0", "null"}) {
      Settings changed = shipped;
      changed.*field = text;
      EXPECT_THROW(CheckConfiguration(changed), engine::JsonError) << text;
    }
  }
  Settings changed = shipped;
  changed.simConfigJson = "{}";  // nobody can play without an economy
  EXPECT_THROW(CheckConfiguration(changed), engine::JsonError);
}

TEST_F(ConfigurationTest, NoCountTakesAllMemory) {
  orvell::OrvellFramework::Settings().maxPermaLevel = 2147483647;
  SaveLoadManager::Initialize();
  EXPECT_LE(Saved<TalentsData>().talentGroupData.Count(), 1000);
}

}  // namespace
