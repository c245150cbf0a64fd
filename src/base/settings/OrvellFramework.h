#pragma once
#include <string>

#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/data/Enum.h"
#include "engine/data/Json.h"

namespace orvell {

class OrvellFrameworkSettings;

ENUM(StartType, First, Retry, Continue);
ENUM(EndType, Success, Fail, Quit, Skip);

// The framework's side of the program. What it is asked or told goes on to its services (FrameworkServices.h). While
// one is missing the answer is no, and nothing happens.
class OrvellFramework {
 public:
  static void UseShippedSettings();            // of assets/settings/framework
  static OrvellFrameworkSettings& Settings();  // the one there is, for the whole process

  static bool IsReady();  // its start is over, however that went
  static void SetReady(bool isReady);
  static bool HasInternetReachability();  // whether the services can be asked; written in partners/
  static inline engine::Static<engine::Event<bool>> OnApplicationPaused;  // also by adverts that cover the game

  static std::string GetBrennetAccountId();  // the player's with the publisher; empty before the first login

  // Adverts. No placement asks for any.
  static bool HasRewardedVideo(const std::string& placement = "");
  static void ShowBanner();
  static void HideBanner();

  // Analytics: these change nothing in the game, also when they fail. Levels count from 1.
  static void TrackEvent(const std::string& eventName, engine::Json::Object parameters = {});
  static void LogPostInstallEvent(const std::string& eventName);
  static void OnGameStarted(int levelIndex, const std::string& levelId, StartType startType);
  static void OnGamePlayed(int levelIndex, const std::string& levelId, EndType endType);
};

}  // namespace orvell
