/*
 * Checks which settings CheckConfiguration and its relatives accept, refuse or merely log. Most
 * tests copy the shipped settings, change one value and hand the copy to the check, so that a
 * refusal can only come from that value. Others gather names, limits or lists from the settings
 * themselves, and so cover values added later without being told. The last two change the live
 * settings instead and load the player's data, to show that what was accepted can also be played.
 */
#include <functional>
#include <map>
#include <set>

#include "Golden.h"
#include "player/PlayerTest.h"
#include "player/config/Configuration.h"
#include "player/config/Limits.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "player/progress/TalentsData.h"

namespace {

using engine::Json;
using Settings = orvell::OrvellFrameworkSettings;

class ConfigurationTest : public PlayerTest {};

TEST_F(ConfigurationTest, WhatDoesNotFitIsNotedBeforeItIsUsed) {
  // A reference to the live settings, so the test has to change copies and leave this alone.
  const Settings& shipped = orvell::OrvellFramework::Settings();
  EXPECT_NO_THROW(CheckConfiguration(shipped));
  // Pointers to members let one loop put the same bad texts into each of these fields.
  for (std::optional<std::string> Settings::* const field :
       {&Settings::simConfigJson, &Settings::wallConfig, &Settings::spellConfig, &Settings::featureConfig,
        &Settings::featurePriorityConfig, &Settings::heroShopConfig, &Settings::enchantedChestConfig,
        &Settings::blueprintConfig, &Settings::rouletteConfig}) {
    // The first text cannot be parsed at all. The others are proper JSON but no object, and have
    // to be refused just the same.
    for (const char* text : {"{", "[]", "0", "null"}) {
      Settings changed = shipped;
      changed.*field = text;
      EXPECT_THROW(CheckConfiguration(changed), engine::JsonError) << text;
    }
    // A missing text is something else than a bad one: the field is optional, and the check has to
    // pass without it.
    Settings without = shipped;
    (without.*field).reset();
    EXPECT_NO_THROW(CheckConfiguration(without)) << (shipped.*field).value_or("");
  }
  Settings changed = shipped;
  // From here on the texts are well formed and it is their content that does not fit, here a wall
  // without width.
  changed.wallConfig = R"({ "WallInfos": [{ "StageIndex": 4, "StageWallType": "VERTICAL", "HalfWidth": 0 }] })";
  EXPECT_THROW(CheckConfiguration(changed), engine::JsonError);
  changed = shipped;
  changed.spellConfig = R"({ "spells": { "1": [] }, "evolves": {} })";
  EXPECT_THROW(CheckConfiguration(changed), engine::JsonError);
  // Starts from the shipped shop, so that the list set below is the only thing wrong with it.
  Json heroes = Json::Parse(*shipped.heroShopConfig);
  heroes.Set("smallChestWeight", Json::List{70, 20, 8, 2});  // a weight too many: there are three rarities
  changed = shipped;
  changed.heroShopConfig = heroes.ToText();
  EXPECT_THROW(CheckConfiguration(changed), engine::JsonError);
}

// The economy as it ships but for one value.
Settings With(const std::string& key, const Json& value) {
  // A copy, so the live settings keep their economy and calls do not add up.
  Settings changed = orvell::OrvellFramework::Settings();
  Json economy = Json::Parse(*changed.simConfigJson);
  economy.Set(key, value);
  changed.simConfigJson = economy.ToText();
  return changed;
}

TEST_F(ConfigurationTest, NobodyHasToPlayByNumbersThatNobodyCanPlayBy) {
  // Each row goes alone into the shipped economy and has to be refused by itself. Being above zero
  // is not enough, as baseHealth 0.0001 shows, and a single negative number at the end of a
  // comma-separated text is enough to refuse it.
  for (const auto& [key, value] :
       std::vector<std::pair<std::string, Json>>{{"rewards", Json::Object()},
                                                 {"baseHealth", 0},
                                                 {"baseHealth", 0.0001},
                                                 {"permaPowerBase", 0},
                                                 {"energyPerPlay", 0},  // idling is paid in runs
                                                 {"energyPerPlay", 1000},
                                                 {"waveDuration", 0.01},
                                                 {"waveDurationOverrides", Json::Object{{"1", 0}}},
                                                 {"stageDifficulties", Json::List(30, Json::List{0, 50})},
                                                 {"slotBasePowers", "1, 1, 1, 1, 1, -1"},
                                                 {"silverChestGearWeights", "0, 0, 0"},
                                                 {"levelRequirementPower", 50},
                                                 {"converterValues", Json::Object()}}) {
    EXPECT_THROW(CheckConfiguration(With(key, value)), engine::JsonError) << key << " " << value.ToText();
  }
  const Json economy = Json::Parse(*orvell::OrvellFramework::Settings().simConfigJson);
  for (const auto& [key, value] : economy.AsObject()) {
    // Only numbers at the top level are tried; lists, texts and objects are passed over.
    if (!value.IsNumber()) continue;
    // Both numbers lie outside the limits of all these keys. A new key that may be negative or as
    // high as 2e9 would fail here.
    for (const double number : {-1.0, 2e9}) {
      EXPECT_THROW(CheckConfiguration(With(key, number)), engine::JsonError) << key << " " << number;
    }
  }
}

TEST_F(ConfigurationTest, NoListMayLackAValueThatSomebodyReads) {
  const Json economy = Json::Parse(*orvell::OrvellFramework::Settings().simConfigJson);
  // Keys that pass although shortened are collected rather than reported one by one, so that the
  // comparison at the end shows all of them together.
  std::string mayBeShorter;
  for (const auto& [key, value] : economy.AsObject()) {
    Json shorter = value;
    if (value.IsList() && !value.AsList().empty()) {
      // A list loses its last entry. An empty one is skipped below, as there is nothing to take
      // away.
      shorter.AsList().pop_back();
    } else if (value.IsText() && value.AsText().find(',') != std::string::npos) {
      // Some lists are written as text with commas. This one loses everything from the last comma
      // on: "1, 2, 3" becomes "1, 2". A text without a comma is not taken for a list.
      shorter = value.AsText().substr(0, value.AsText().rfind(','));
    } else {
      continue;
    }
    try {
      CheckConfiguration(With(key, shorter));
      mayBeShorter += key + " ";
    } catch (const engine::JsonError& fault) {
      // The refusal has to name the key, so that whoever edits the settings can find the place.
      EXPECT_NE(std::string(fault.what()).find(key), std::string::npos) << fault.what();
    }
  }
  // The names stand in the order in which the economy is walked, each with a blank after it, hence
  // the one at the end. If code comes to need the last entry of one of these, the check has to
  // refuse the shorter list and the name has to go from here.
  EXPECT_EQ(mayBeShorter, "permanentUpgradePattern heroRarityMultipliers silverChestGearWeights goldChestGearWeights ");
}

// Whoever plays by it loses nothing else.
TEST_F(ConfigurationTest, ARowOfRewardsThatIsNeverUsedIsTold) {
  // Find points into the parsed value, which lives only until the end of this statement, so the
  // rewards have to be copied here.
  Json rewards = *Json::Parse(*orvell::OrvellFramework::Settings().simConfigJson).Find("rewards");
  const engine::Log::Capture log;
  CheckConfiguration(With("rewards", rewards));
  // The shipped rewards must log nothing, or the lines looked for below would prove little.
  EXPECT_TRUE(log.lines.empty());
  for (const char* row : {"15*", "+15", "015", "-15+", "defalt", "default+"}) {
    // The odd rows pile up in the same rewards from pass to pass. Their names all differ, so each
    // still needs a line of its own in the log.
    rewards.Find("gameplayRewards")->Set(row, Json::Object());
    EXPECT_NO_THROW(CheckConfiguration(With("rewards", rewards)));
    // The quotes belong to the search, so that a longer name that contains this one does not pass
    // for it.
    EXPECT_TRUE(log.Contains(fmt::format("'{}'", row)));
  }
}

// Limits are far beyond any sensible value, but low enough that nothing overflows, hangs or is free.
TEST_F(ConfigurationTest, EachNumberHasItsLimits) {
  const struct {
    const char* key;
    // Both ends are themselves allowed.
    double least, most;
  } limits[] = {{"baseHealth", 10, 1e6},
                {"maxEnergy", 1, 1e6},
                {"secondsPerEnergy", 1, 1e6},
                {"waveDuration", 1, 600},
                {"enemyHealthMultiplier", 1, 1000},
                {"enemyDamageMultiplier", 1, 1000},
                {"permaPowerBase", 0.5, 2},
                {"levelRequirementIncrease", 0.001, 1},
                {"levelRequirementPower", 1, 3},
                {"ReviveTokenGemValue", 1, 1e6},
                {"smallChestPrice", 1, 1e6},
                {"ChestRewardProgressRequirement", 1, 1e6},
                {"Boss1GoldDrop", 0, 1e9}};
  for (const auto& [key, least, most] : limits) {
    // An object with this one key is checked, so no other value can decide the outcome.
    for (const double fine : {least, most}) EXPECT_NO_THROW(CheckNumbers(Json::Object{{key, fine}})) << key;
    // Just below and one percent above: waveDuration takes 1 and 600 but neither 0.999 nor 606.
    // For a least of 0 the lower try is negative.
    for (const double odd : {least - 0.001, most * 1.01}) {
      EXPECT_THROW(CheckNumbers(Json::Object{{key, odd}}), engine::JsonError) << key << " " << odd;
    }
  }
}

// All limits are in golden/limits.txt.
TEST_F(ConfigurationTest, LimitsAreWhereTheyWere) {
  std::set<std::string> names;
  // Collects the names of all fields at any depth, through lists and objects alike. It is a
  // std::function because it has to call itself by name. The set keeps a name once, however many
  // objects use it.
  const std::function<void(const Json&)> gather = [&](const Json& value) {
    if (value.IsList()) std::ranges::for_each(value.AsList(), gather);
    if (!value.IsObject()) return;
    for (const auto& [name, each] : value.AsObject()) names.insert(name), gather(each);
  };
  // Walks the fields by their type, so a new optional text in the settings is covered without a
  // change here.
  for (const engine::FieldInfo& field : Settings::Record().Fields()) {
    if (field.type != &engine::TypeOf<std::optional<std::string>>()) continue;
    const auto& text = *static_cast<std::optional<std::string>*>(field.In(&orvell::OrvellFramework::Settings()));
    // Only texts that start as a JSON object are parsed; the others may hold something else.
    if (text && text->starts_with("{")) gather(Json::Parse(*text));
  }
  // Turns a refusal into false. Any error but JsonError still gets out and fails the test.
  const auto isTaken = [](const std::string& name, double number) {
    try {
      CheckNumbers(Json::Object{{name, number}});
      return true;
    } catch (const engine::JsonError&) {
      return false;
    }
  };
  // Lists which of the sample numbers are accepted, as the mark of a limit: from 1 to 600 gives "
  // 1 2 3 10 100 600". A limit that moves between two samples, say from 20 to 30, leaves this text
  // as it is.
  const auto taken = [&isTaken](const std::string& name) {
    std::string numbers;
    for (const double number :
         {-1e6, -1.0, 0.0, 0.001, 0.1, 0.5, 1.0, 2.0, 3.0, 10.0, 100.0, 600.0, 1000.0, 1e6, 1e9, 1e15}) {
      if (isTaken(name, number)) numbers += fmt::format(" {:g}", number);
    }
    return numbers;
  };
  // A name made up for the purpose shows the limits that hold where a name has none of its own.
  const std::string usual = taken("any other");
  // Names with the same accepted numbers end up together. Names like the usual ones are left out,
  // so the text lists only the exceptions. The map and the set are sorted, which keeps the order
  // steady.
  std::map<std::string, std::string> byLimits{{usual, "  any other\n"}};
  for (const std::string& name : names) {
    if (const std::string numbers = taken(name); numbers != usual) byLimits[numbers] += "  " + name + "\n";
  }
  std::string told;
  for (const auto& [numbers, all] : byLimits) told += "may be" + numbers + "\n" + all;
  ExpectGolden("limits", told);
}

// Nobody would get anything, and the badge would be missing.
TEST_F(ConfigurationTest, WhereverANumberIsBelowItsLimitItIsTold) {
  // Nothing is wrong before the changes, so the three lines below come from them alone.
  EXPECT_EQ(CheckAllNumbers(), std::vector<std::string>());
  ChangeAsset("settings/framework.json", R"([{ "silverKey": 1 }, { "rune": 90 })",
              R"([{ "silverKey": 1 }, { "rune": -90 })");
  ChangeAsset("settings/achievements.json", R"("reviveToken": 1)", R"("reviveToken": -1)");
  ChangeAsset("services/store.json", R"("dealAmount": "25")", R"("dealAmount": "-25")");
  // All faults are told at once rather than just the first, each with its asset, the path to the
  // value, and the range. The order is not that in which they were made. Indexes in the paths
  // count from 0.
  EXPECT_EQ(CheckAllNumbers(),
            (std::vector<std::string>{
                "settings/achievements: achievements[0].steps[0].rewards.reviveToken: -1 is not from 0 to 1000000000",
                "settings/framework: dailyLoginRewards.weeks[0][1].rune: -90 is not from 0 to 1000000000",
                "services/store: products[3].Properties.dealAmount: -25 is not from 0 to 1000000000",
            }));
}

// The counterpart to the refusals above, so that the limits are not drawn too tightly: 30 energy
// for a run passes, while 1000 does not.
TEST_F(ConfigurationTest, UnusualNumbersAreWelcome) {
  for (const auto& [key, value] : std::vector<std::pair<std::string, Json>>{{"baseHealth", 15},
                                                                            {"baseHealth", 5000},
                                                                            {"energyPerPlay", 1},
                                                                            {"energyPerPlay", 30},  // all his energy
                                                                            {"secondsPerEnergy", 5},
                                                                            {"Boss1GoldDrop", 0},
                                                                            {"waveDuration", 60},
                                                                            {"enemyHealthMultiplier", 30}}) {
    EXPECT_NO_THROW(CheckConfiguration(With(key, value))) << key;
  }
}

TEST_F(ConfigurationTest, TheLeastIsAcceptedAndNothingBelow) {
  // Puts one text into an otherwise shipped copy and tells whether the check takes it.
  const auto accepts = [](std::optional<std::string> Settings::* field, std::string text) {
    Settings changed = orvell::OrvellFramework::Settings();
    changed.*field = std::move(text);
    try {
      CheckConfiguration(changed);
      return true;
    } catch (const engine::JsonError&) {
      return false;
    }
  };
  // With 1 the value is the least that fits, with 0 it is just below. Texts of a pair differ in
  // nothing else, so that value alone decides.
  for (const int number : {1, 0}) {
    EXPECT_EQ(accepts(&Settings::enchantedChestConfig,
                      fmt::format(R"({{ "active": true, "singleChestGemCost": {0}, "multipleChestGemCost": 1,
                                        "multipleChestAmount": 1, "archetype": 1, "rarityWeights": [0, 0, 0, 0, 1] }})",
                                  number)),
              number == 1);
    // Here the number decides the length of the list: five weights are accepted, four are not,
    // although their sum is above zero both times.
    EXPECT_EQ(accepts(&Settings::enchantedChestConfig,
                      fmt::format(R"({{ "active": true, "singleChestGemCost": 1, "multipleChestGemCost": 1,
                                        "multipleChestAmount": 1, "archetype": 1, "rarityWeights": [0, 0, 0, 1{}] }})",
                                  number == 1 ? ", 1" : "")),
              number == 1);
    // Weights may be 0 as long as one of them is not: 0, 1, 0, 0, 0 passes and five zeros do not,
    // as nothing could be drawn from them.
    EXPECT_EQ(accepts(&Settings::enchantedChestConfig,
                      fmt::format(R"({{ "active": true, "singleChestGemCost": 1, "multipleChestGemCost": 1,
                                        "multipleChestAmount": 1, "archetype": 1, "rarityWeights": [0, {}, 0, 0, 0] }})",
                                  number)),
              number == 1);
    // Half a width or height of 5 is accepted and 4 is not. Both get the same number, so the test
    // holds whichever of them the direction of the wall calls for.
    for (const char* way : {"VERTICAL", "HORIZONTAL"}) {
      EXPECT_EQ(
          accepts(
              &Settings::wallConfig,
              fmt::format(
                  R"({{ "WallInfos": [{{ "StageIndex": 4, "StageWallType": "{}", "HalfWidth": {}, "HalfHeight": {} }}] }})",
                  way, 4 + number, 4 + number)),
          number == 1);
    }
  }
  // Either number may be 0 but not both, or a run would never yield a key. A growth below 0 is
  // refused even with a good start, since it would eat that up in time.
  const std::tuple<double, double, bool> keysOfARun[] = {
      {0.1, 0, true}, {0, 0.1, true}, {0, 0, false}, {1, -0.001, false}};
  for (const auto& [atFirst, growth, isFine] : keysOfARun) {
    const Json yields = Json::Object{{"SilverKey_intercept", atFirst}, {"SilverKey_coef", growth}};
    EXPECT_EQ(accepts(&Settings::simConfigJson, *With("converterValues", yields).simConfigJson), isFine)
        << atFirst << " " << growth;
  }
}

// Whatever reads a text of the settings at the start belongs into the check.
TEST_F(ConfigurationTest, WhatIsAcceptedLetsEverybodyPlay) {
  // The live settings this time, because Initialize takes no settings and has to find the changed
  // text there.
  Settings& settings = orvell::OrvellFramework::Settings();
  const Settings shipped = settings;
  for (const engine::FieldInfo& field : Settings::Record().Fields()) {
    if (field.type != &engine::TypeOf<std::optional<std::string>>()) continue;
    for (const char* text : {"", "{", "{}", "[]"}) {
      // Put back before each try, so that only one field is odd at a time.
      settings = shipped;
      *static_cast<std::optional<std::string>*>(field.In(&settings)) = text;
      try {
        CheckConfiguration(settings);
      } catch (const engine::Error&) {
        // A refused text says nothing about play. Only accepted ones go on to the loading below.
        continue;
      }
      // Has to stop the test on failure, as the lines below read what was loaded here.
      ASSERT_NO_THROW(SaveLoadManager::Initialize()) << field.name << " = " << text;
      // Loading without an error is not enough: stats and heroes are asked for as well, which
      // brings out a text that fails only when it is used.
      EXPECT_GT(Saved<GearsData>().RecalculateAndGetBaseStats().maxHealth, 0) << field.name << " = " << text;
      EXPECT_FALSE(Saved<HeroesData>().IsAnyHeroEvolvable()) << field.name << " = " << text;
    }
  }
}

TEST_F(ConfigurationTest, NoCountTakesAllMemory) {
  // The highest value of an int, set before Initialize so that the talent groups are built from
  // it.
  orvell::OrvellFramework::Settings().maxPermaLevel = 2147483647;
  SaveLoadManager::Initialize();
  // The number is not refused but the groups are kept to a bound, so that loading ends and fits
  // into memory.
  EXPECT_LE(Saved<TalentsData>().talentGroupData.Count(), 1000);
}

}  // namespace
