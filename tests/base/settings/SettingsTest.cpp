#include <gtest/gtest.h>

#include "base/settings/FrameworkTypes.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Log.h"
#include "engine/data/Files.h"

using namespace orvell;

using namespace engine;
using Binding = OrvellFrameworkSettingsRemoteConfigExtension;

namespace {

TEST(Settings, TakeRemoteValuesByTheirExactKeys) {
  Log::Capture log;
  OrvellFrameworkSettings settings;
  const auto set = [&settings](const char* key, Json value) { Binding::SetConfigValueObject(settings, key, value); };
  set("baseLootRadius", "1,5");
  EXPECT_EQ(settings.baseLootRadius, 1.5f);
  set("baseLootRadius", "1,000");
  EXPECT_EQ(settings.baseLootRadius, 1.0f);
  set("hordeSize", " 7 ");
  set("hordeSize", "7.0");  // doesn't convert
  EXPECT_EQ(settings.hordeSize, 7);
  EXPECT_TRUE(log.Contains("[hordeSize]:[7.0 - ] - "));
  for (const char* text : {"TRUE", "Yes", "on", "t", "1"}) {
    settings.isBannerEnabled = false;
    set("isBannerEnabled", text);
    EXPECT_TRUE(settings.isBannerEnabled) << text;
  }
  set("isBannerEnabled", "2");
  EXPECT_TRUE(settings.isBannerEnabled);
  set("isBannerEnabled", "");
  EXPECT_FALSE(settings.isBannerEnabled);
  set("isBannerEnabled", true);
  EXPECT_TRUE(settings.isBannerEnabled);
  set("AuthorizationType", "Manual");
  set("AuthorizationType", "autowithsession");
  EXPECT_EQ(settings.authorizationType, AuthorizationTypeEnum::Manual);
  set("authorizationType", "1");  // the settings have no such key
  set("clientId", "x");
  EXPECT_FALSE(settings.clientId);
  set("initialSkill", " FIREBALL");
  EXPECT_EQ(settings.initialSkill, " FIREBALL");
  set("idleEarningsEnabled", true);
  EXPECT_TRUE(settings.dailyOffersEnabled && settings.idleEarningsEnabled);
  settings.dailyOffersEnabled = false;
  EXPECT_EQ(Binding::GetConfigValue(settings, "idleEarningsEnabled"), Json(false));
  EXPECT_FALSE(Binding::GetConfigValue(settings, "nothing"));
}

// Nobody could move, see anything or get further; what the game ships counts instead.
TEST(Settings, RefuseNumbersThatNobodyCouldPlayBy) {
  const Json file = Json::Parse(*Files::Read(GAME_FOLDER "/assets/settings/framework.json"), true);
  const Log::Capture log;  // each refused number is logged
  OrvellFrameworkSettings settings;
  const auto valueOf = [&settings](const std::string& key) { return *Binding::GetConfigValue(settings, key); };
  for (const auto& [key, fields] : Binding::GetConfigDictionary()) {
    if (!fields[0]->Find<Within>()) continue;
    Binding::SetConfigValueObject(settings, key, *file.Find(fields[0]->name));
    EXPECT_EQ(valueOf(key).AsNumber(), file.Find(fields[0]->name)->AsNumber()) << key;
  }
  for (const auto& [key, fields] : Binding::GetConfigDictionary()) {
    const auto* limits = fields[0]->Find<Within>();
    if (!limits) continue;
    for (const auto& [number, isRefused] : {std::pair(limits->most, false), {limits->most + 1, true}}) {
      const double before = valueOf(key).AsNumber();
      Binding::SetConfigValueObject(settings, key, static_cast<int>(number));
      EXPECT_EQ(valueOf(key).AsNumber(), isRefused ? before : static_cast<double>(number)) << key;
    }
  }
  const std::pair<const char*, const char*> cases[] = {
      {"gameSpeedMultiplier", "0"}, {"globalMovementSpeed", "0"}, {"playerMovementSpeed", "-100"},
      {"enemyMovementSpeed", "-1"}, {"baseLootRadius", "-100"},   {"bossHealthMultiplier", "0"},
      {"cameraDistance", "nan"},    {"cameraDistance", "-30"},    {"maxEnemySpawnDistance", "0"}};
  for (const auto& [key, value] : cases) {
    const Json shipped = valueOf(key);
    Binding::SetConfigValueObject(settings, key, value);
    EXPECT_EQ(valueOf(key), shipped) << key << " " << value;
  }
}

// Their numbers belong to designers: what the file leaves out would be 0.
TEST(Settings, AllStandInTheShippedFile) {
  const Json file = Json::Parse(*Files::Read(GAME_FOLDER "/assets/settings/framework.json"), true);
  for (const FieldInfo& field : OrvellFrameworkSettings::Record().Fields()) {
    using enum ValueType::Kind;
    const ValueType::Kind kind = field.type->kind;
    if (kind == Flag || kind == Whole || kind == Single || kind == Enum)
      EXPECT_TRUE(file.Find(field.name)) << field.name;
  }
}

TEST(Settings, TakeServiceKeysFromAFile) {
  OrvellFrameworkSettings settings;
  settings.ReachLevelEvents = {{5, {}}, {10, {}}, {20, {}}};
  settings.ReachDayEvents = {{7, {}}};
  settings.GADApplicationIdentifier = {"old", "old"};
  Log::Capture log;
  EXPECT_TRUE(settings.ParseFromCsv(
      "Type,Data,Platform,Value\n"
      "GameAnalytics,Game Key,Android, first \r\n"
      "GameAnalytics,Game Key,Android,second\n"
      "GameAnalytics,Secret Key,iOS,third\nGameAnalytics,Secret Key,Android,its own\nAdMob,App Id,Android,fourth\n"
      "Other,orvellevent_0,iOS,a0\nAdjust,orvellevent_a,iOS,a1\nAdjust,orvellevent_b,Android,b2\n"
      "Adjust,Appopen_1,Android,x\nAdjust,appopen_1,android, y"));
  EXPECT_EQ(settings.GameAnalyticsKeys.GameKey.android, "first");
  EXPECT_FALSE(settings.GameAnalyticsKeys.GameKey.iOS);
  EXPECT_EQ(settings.GameAnalyticsKeys.SecretKey.iOS, "third");
  EXPECT_EQ(settings.GameAnalyticsKeys.SecretKey.android, "its own");
  ASSERT_EQ(settings.ReachLevelEvents.Count(), 2);
  EXPECT_EQ(settings.ReachLevelEvents[1].levelIndex, 10);
  EXPECT_EQ(settings.ReachLevelEvents[1].eventId.android, "b2");
  ASSERT_EQ(settings.ReachDayEvents.Count(), 1);
  EXPECT_EQ(settings.ReachDayEvents[0].dayIndex, 7);
  EXPECT_EQ(settings.ReachDayEvents[0].eventId.iOS, " y");
  EXPECT_EQ(settings.GADApplicationIdentifier.android, "fourth");
  EXPECT_FALSE(settings.GADApplicationIdentifier.iOS);
  EXPECT_THROW(settings.ParseFromCsv("Type,Data,Platform,Value\n"), Error);  // an empty last row is an error
  EXPECT_FALSE(settings.ParseFromCsv(std::nullopt));
}

TEST(Settings, EachRowOfATableHasTheCellsOfItsFirst) {
  using Rows = std::vector<std::vector<std::string>>;
  EXPECT_EQ(Binding::CreateCsvMatrix("a,b\nc,d,a note"), (Rows{{"a", "b"}, {"c", "d"}}));
  EXPECT_THROW(Binding::CreateCsvMatrix("a,b\nc"), Error);
}

TEST(Settings, AreReadAsWhatAsksForThem) {
  const struct {
    const char* text;
    std::optional<bool> flag;
    std::optional<double> number;
    std::optional<int64_t> whole;
  } cases[] = {{"1", true, 1, 1},
               {" 0 ", {}, 0, 0},
               {"on", true, {}, {}},
               {"", false, {}, {}},
               {"-2.5", {}, -2.5, {}},
               {"+7", {}, 7, 7},
               {"5000000000", {}, 5e9, 5'000'000'000},
               {"7 days", {}, {}, {}}};
  const auto read = []<class T>(const std::function<T()>& as) -> std::optional<T> {
    try {
      return as();
    } catch (const Error&) {
      return {};
    }
  };
  for (const auto& [text, flag, number, whole] : cases) {
    const OrvellConfigValue value(text);
    EXPECT_EQ(read(std::function<bool()>([&] { return value.BooleanValue(); })), flag) << text;
    EXPECT_EQ(read(std::function<double()>([&] { return value.DoubleValue(); })), number) << text;
    EXPECT_EQ(read(std::function<int64_t()>([&] { return value.LongValue(); })), whole) << text;
  }
  OrvellFrameworkSettings settings;
  settings.ReachLevelEvents = {{5, {}}};
  settings.SetReachLevelEvents({});
  EXPECT_EQ(settings.ReachLevelEvents.Count(), 1) << "nothing was configured";
}

// What an event knows already stays, unless the newer value is the better one.
TEST(FrameworkTypes, AnEventTakesEachValueOnce) {
  orvell::ProgressionEvent event;
  event.AddParams({{"mode", "hard"}, {"score", 3}, {"nothing", Json()}}, false);
  event.AddParams({{"mode", "easy"}}, false);
  event.AddParams({{"score", 5}}, true);
  EXPECT_EQ(Json(event.EventParams).ToText(), R"({"mode":"hard","score":5})");
  EXPECT_TRUE(event.HasParam("mode") && !event.HasParam("nothing"));
  EXPECT_EQ(*event.TryGetParam("score"), Json(5));
  EXPECT_FALSE(event.TryGetParam("nothing"));
}

TEST(FrameworkTypes, AnAdvertIsOfOneKind) {
  const std::pair<const char*, const char*> kinds[] = {
      {"Banner", "banner"}, {"LEADERBOARD", "banner"}, {"Interstitial", "interstitial"}, {"RewardedVideo", "rewarded"}};
  for (const auto& [type, kind] : kinds) {
    orvell::ImpressionData advert;
    advert.ADType = type;
    EXPECT_EQ(advert.IsBanner(), kind == std::string("banner")) << type;
    EXPECT_EQ(advert.IsInterstitial(), kind == std::string("interstitial")) << type;
    EXPECT_EQ(advert.IsRewarded(), kind == std::string("rewarded")) << type;
  }
}

TEST(Settings, TellWhatABuildLacks) {
  OrvellFrameworkSettings settings;
  const ValidationResult result = SettingsValidator::Validate(settings);
  std::string found;
  for (const auto& [key, messages] : result.Errors) {
    for (const std::string& message : messages) found += key + ": " + message + "\n";
  }
  EXPECT_EQ(found,
            "GameAnalyticsKeys: The GameKey is empty or null.\nGameAnalyticsKeys: The SecretKey is empty or null.\n"
            "Object Validation: Object is null.\n"
            "OrvellFrameworkSettings: The GADApplicationIdentifier is empty or null.\n");
  {
    const Log::Capture log;
    EXPECT_FALSE(settings.Validate());
    EXPECT_EQ(log.lines.at(0).text,
              "OrvellFrameworkSettings is invalid! Please check\n--GameAnalyticsKeys\n----The GameKey is empty or "
              "null.\n----The SecretKey is empty or null.\n--Object Validation\n----Object is null.\n"
              "--OrvellFrameworkSettings\n----The GADApplicationIdentifier is empty or null.\n");
  }
  settings.GameAnalyticsKeys.GameKey.android = settings.GameAnalyticsKeys.SecretKey.android = "key";
  settings.GADApplicationIdentifier.android = "id";
  settings.AppleStoreId = "";
  Log::Capture log;
  EXPECT_TRUE(settings.Validate());
  EXPECT_TRUE(log.Contains("OrvellFrameworkSettings is valid for use."));
  for (const int number : {0, 1, 2, 10, 11}) {
    EXPECT_EQ(RequiredInt(1, 10).IsNumberValid(number), number >= 1 && number <= 10) << number;
  }
  EXPECT_FALSE(RequiredInt().IsNumberValid(0));
  EXPECT_TRUE(RequiredInt({}, {}, true).IsNumberValid(0));
}

}  // namespace
