#pragma once
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/core/Static.h"

namespace engine {
class Text;
}

// The texts that players read, by key, in their language; what it lacks is English. Languages have numbers, which are
// stored.
class LanguageManager {
 public:
  static inline engine::Static<engine::Event<>> OnLanguageChange;
  static inline engine::Static<int> LanguageInt{0};  // chosen at the start

  static std::string GetString(const std::string& id, const std::string& grid = "Translations",
                               bool showEnglishIfEmpty = true);
  static std::string GetEnglishString(const std::string& id, const std::string& grid = "Translations");
  static void SetText(engine::Text& label, const std::string& id, bool upper = false);

  static void SetLanguageInitial();  // the one chosen before, else the device's
  static void ChangeLanguage(int newLanguage);
  static std::vector<int> SupportedLanguages();  // languages that have texts
  static int CurrentLanguage();                  // the chosen language; if it has no texts, the first that has some
  static std::string GetLanguageName(int langCode);
  static std::string GetCodeName(int langCode);  // "enUS", for services and files
  static std::string PathOfTexts(int langCode);  // the asset with the texts of a language

  static std::string GetRemainingTimeString(int totalSeconds);       // down to seconds
  static std::string GetShortRemainingTimeString(int totalSeconds);  // such as hours and minutes: the two largest units
};
