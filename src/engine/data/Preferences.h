#pragma once
#include <string>
#include <string_view>

namespace engine {

// Small values by key that outlive the program. They are kept in memory and written when asked for, at pauses and at
// the end, and a few seconds after a change.
class Preferences {
 public:
  static int GetInt(std::string_view key, int fallback = 0);
  static std::string GetText(std::string_view key, const std::string& fallback = "");
  static void SetInt(std::string_view key, int value);
  static void SetText(std::string_view key, const std::string& value);
  static bool Has(std::string_view key);
  static void Delete(std::string_view key);
  static void DeleteAll();
  static void Save();       // now, if there is anything to write; throws when it fails
  static void ReadAgain();  // from the file; what was not written yet is gone
  static void PutAside();   // begins without any; the files are kept as damaged ones are

  static void Step();  // call it once a frame
};

}  // namespace engine
