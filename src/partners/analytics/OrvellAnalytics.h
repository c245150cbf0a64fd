#pragma once
#include <string>

#include "engine/data/Json.h"

namespace orvell {

// What the framework tells analytics of itself. Events go the way of the game's own; nobody receives crashes and the
// player's properties yet: they are in the log.
class OrvellAnalytics {
 public:
  static void Init();  // once it is known that the player agrees

  static constexpr int kStarted = 0, kDone = 1, kFailed = 2;
  static void TrackLogProgress(const std::string& progress, int status);  // a step of the start
  static void TrackCrash(const std::string& what);
  static void SetCurrentScene(const std::string& scene);
  static void SetUserProperty(const std::string& property, const engine::Json& value, bool refreshCatalog);
  static void SetUserProperties(const engine::Json::Object& userProperties, bool refreshCatalog);
  static void ABTestStartBrennet(const std::string& abTestKey, const std::string& abTestVariant);
  static void ABTestFinishBrennet(const std::string& abTestKey, const std::string& abTestVariant);
};

}  // namespace orvell
