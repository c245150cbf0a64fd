#include "engine/core/Log.h"
#include "player/PlayerTest.h"
#include "player/config/RemoteConfigData.h"
#include "player/progress/TalentsData.h"

using Binding = orvell::OrvellFrameworkSettingsRemoteConfigExtension;

namespace {

class ConfigurationTest : public PlayerTest {};

TEST_F(ConfigurationTest, WhatArrivesAndDoesNotFitChangesNothing) {
  orvell::OrvellFrameworkSettings& settings = orvell::OrvellFramework::Settings();
  engine::Log::Capture log;
  for (const char* key : {"simConfigJson", "wallConfig", "spellConfig", "featureConfig", "featurePriorityConfig",
                          "heroShopConfig", "enchantedChestConfig", "blueprintConfig", "bossRushConfig"}) {
    const std::optional<engine::Json> shipped = Binding::GetConfigValue(settings, key);
    for (const char* text : {"{", "[]", "0", "null"}) {
      Binding::SetConfigValueObject(settings, key, text);
      EXPECT_EQ(Binding::GetConfigValue(settings, key), shipped) << key << " took " << text;
    }
    Binding::SetConfigValueObject(settings, key, "{}");
    const bool isNeeded = key == std::string("simConfigJson");  // nobody can play without an economy
    EXPECT_EQ(Binding::GetConfigValue(settings, key) == shipped, isNeeded) << key;
  }
  EXPECT_NO_THROW(SaveLoadManager::Initialize());
}

TEST_F(ConfigurationTest, NoCountTakesAllMemory) {
  Binding::SetConfigValueObject(orvell::OrvellFramework::Settings(), "maxPermaLevel", 2147483647);
  SaveLoadManager::Initialize();
  EXPECT_LE(Saved<TalentsData>().talentGroupData.Count(), 1000);
}

}  // namespace
