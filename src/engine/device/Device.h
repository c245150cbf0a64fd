#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

enum class Reachability { None, Carrier, Local };

// What the game may know of the device it runs on and ask of it.
class Device {
 public:
  static const char* ProductName();
  static const char* Identifier();
  static const char* Version();
  static const char* Platform();  // "Android": settings with a value per platform take the phone's
  static int MemoryMegabytes();
  static std::string Id();              // made at the first start, the same ever after
  static std::string SystemLocale();    // "de_CH.UTF-8", or less of it
  static std::string SystemLanguage();  // two letters of ISO 639, "zh-Hant" for traditional Chinese

  static Reachability GetReachability();
  static void SetReachability(Reachability value);  // for tests

  static void CopyText(const std::string& text);
  static std::string CopiedText();
  // In the system's browser; only http and https, else false.
  static bool OpenAddress(const std::string& address);
  static const std::string& LaunchLink();  // the link that started the game, a start option here
  static void SetLaunchLink(std::string link);
  // For a copy of the program that isn't needed, since one runs already: that one hears of the link by App::OnLink.
  static void PassLink(const std::string& link);
  static std::string TakePassedLink();  // empty when there is none

  static const std::vector<std::string>& QualityLevels();  // from the lowest
  static int Quality();
  static void SetQuality(int level);  // limited to the levels there are
  static void KeepAwake(bool value);

  static float MediaVolume() { return 1; }
  static bool HasHeadphones() { return false; }
  static bool IsCasting() { return false; }
};

}  // namespace engine
