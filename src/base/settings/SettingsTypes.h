#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/settings/OrvellLog.h"
#include "base/settings/SettingsValidation.h"
#include "engine/data/Record.h"

namespace orvell {

// The kinds of values that only the settings hold.

ENUM(AuthorizationTypeEnum, Manual, AutoWithSession);
ENUM(RunningPlatform, IPhone, Android);

// A text for each platform.
struct OrvellPlatformSpecificString {
  std::optional<std::string> iOS, android;
  const std::optional<std::string>& Value() const;  // of the running platform
  void SetValue(std::optional<std::string> value, RunningPlatform platform);
  RECORD(OrvellPlatformSpecificString, iOS, android)
};

struct AdUnitDetails {
  OrvellPlatformSpecificString BannerAdUnit{"InGameBanner.default", "InGameBanner.default"};
  OrvellPlatformSpecificString InterstitialAdUnit{"LevelStartInterstitial.default", "LevelStartInterstitial.default"};
  OrvellPlatformSpecificString RewardedVideoAdUnit{"RewardVideo.default", "RewardVideo.default"};
  engine::List<OrvellPlatformSpecificString> InterstitialAdUnits = engine::List<OrvellPlatformSpecificString>::New();
  engine::List<OrvellPlatformSpecificString> RewardedVideoAdUnits = engine::List<OrvellPlatformSpecificString>::New();
  RECORD(AdUnitDetails, (BannerAdUnit, RequiredText()), (InterstitialAdUnit, RequiredText()),
         (RewardedVideoAdUnit, RequiredText()), (InterstitialAdUnits, RequiredText()),
         (RewardedVideoAdUnits, RequiredText()))
};

struct GameAnalyticsKeys {
  OrvellPlatformSpecificString GameKey, SecretKey;
  RECORD(GameAnalyticsKeys, (GameKey, RequiredText()), (SecretKey, RequiredText()))
};

// Milestones that are told to analytics.
struct ReachLevelEvent {
  int levelIndex = 0;
  OrvellPlatformSpecificString eventId;
  RECORD(ReachLevelEvent, levelIndex, eventId)
};
struct ReachDayEvent {
  int dayIndex = 0;
  OrvellPlatformSpecificString eventId;
  RECORD(ReachDayEvent, dayIndex, eventId)
};

// The level milestones as a JSON text brings them.
struct ReachLevelEventData {
  int levelIndex = 0;
  std::optional<std::string> ios, android;
  ReachLevelEvent GetReachLevelEvent() const { return {levelIndex, {ios, android}}; }
  RECORD(ReachLevelEventData, levelIndex, ios, android)
};
struct ReachLevelEventsData {
  engine::List<ReachLevelEventData> reachLevelEventData;
  engine::List<ReachLevelEvent> GetReachLevelData() const;
  RECORD(ReachLevelEventsData, reachLevelEventData)
};

struct UserPropertyData {
  std::string UserPropertyKey;
  RECORD(UserPropertyData, UserPropertyKey)
};
struct ConfigDetails {
  std::string Key, Value;
  RECORD(ConfigDetails, Key, Value)
};

// A row of the service-keys file.
struct GameKeysData {
  std::string Type, Data;
  RunningPlatform Platform = RunningPlatform::IPhone;
  std::string Value;
};

}  // namespace orvell
