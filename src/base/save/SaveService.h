#pragma once
#include <string>

#include "engine/data/ToJson.h"

namespace orvell {

// Values that live events keep for themselves, each under its own key in the preferences and not in the save file.
// No call fails: a value that can't be written stays as it was, one that can't be read is the default.
class SaveService {
 public:
  template <class T>
  static void Set(const std::string& key, const T& value) {
    if (key.empty()) return Say("Set error: Key is null or empty.");
    try {
      Write(key, engine::ToJson(value).ToText());
    } catch (const std::exception&) {
      Say("Set error: Serialization error.");
    }
  }
  // A missing value becomes the default from then on.
  template <class T>
  static T Get(const std::string& key, const T& defaultValue) {
    if (key.empty()) return defaultValue;
    const std::string text = Read(key);
    if (text.empty()) {
      Set(key, defaultValue);
      return defaultValue;
    }
    try {
      return engine::FromJsonText<T>(text);
    } catch (const engine::JsonError&) {
      return defaultValue;
    }
  }
  static bool Has(const std::string& key);
  static void Delete(const std::string& key);
  static void DeleteSave();  // all preferences of the game, whoever wrote them

 private:
  static std::string Read(const std::string& key);
  static void Write(const std::string& key, const std::string& text);
  static void Say(const std::string& message);
};

}  // namespace orvell
