#pragma once

namespace orvell {

// What the framework remembers of this device's player, in the preferences.
class OrvellFrameworkData {
 public:
  static constexpr const char* kFirstOpenTime = "OrvellGames.Framework.Config.FirstOpenTime";  // seconds since 1970

  static bool IsNewUser();    // true until the first start is complete
  static int SessionCount();  // complete starts
  static void SetSessionCount(int value);
  static void Save();  // from then on the player is no longer new
};

}  // namespace orvell
