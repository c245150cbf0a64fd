#pragma once
#include "TestGame.h"
#include "app/PlayerStart.h"
#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/content/Assets.h"
#include "engine/data/Json.h"
#include "player/config/GameSettings.h"

// A fresh player of the game as it ships.
class PlayerTest : public TestGame {
 protected:
  PlayerTest() { Start(); }

  static void Start() { PlayerStart::Load(); }
  void StartAgain() {
    SaveLoadManager::SaveAllDirty();
    Restart();
    Start();
  }
  // Chooses a language whose words are 40 % longer than the English ones.
  void UseLongTexts();
  // Costs and rewards that stay, whatever designers change: tests/golden/economy.json.
  static void UseSteadyEconomy();
  // As UseSteadyEconomy, with chests and new spells. Call it before records are loaded.
  static void UseSteadyNumbers();
  // Changes values of the economy's configuration.
  static void Configure(const engine::Json& values) {
    std::optional<std::string>& text = orvell::OrvellFramework::Settings().simConfigJson;
    engine::Json config = engine::Json::Parse(*text);
    for (const auto& [key, value] : values.AsObject()) config.Set(key, value);
    text = config.ToText();
    SaveLoadManager::LoadRemoteDatas();
  }
};
