#pragma once
#include <string>
#include <string_view>

// The keys and files that what a player keeps is stored under.
class SavePrefix {
 public:
  static constexpr const char* kSaveFile = "tvSave_v1.es3";
  static constexpr const char* kLegacySaveFile = "SaveFile.es3";

  // The key of a record in the save file.
  template <class T>
  static const std::string& GetPrefix() {
    static const std::string prefix = GetPrefix(T::RecordName);
    return prefix;
  }
  // The key of a record in files of the older format. Records unknown there get a key that finds nothing.
  template <class T>
  static std::string GetLegacyPrefix() {
    return "v1" + ConvertToString(T::RecordName);
  }
  static std::string GetPrefix(std::string_view typeName);
  static std::string ConvertToString(std::string_view typeName);

  // Keys in the preferences.
  static constexpr const char* tutorialCompleted = "v1tutorialCompleted";
  static constexpr const char* ultimateFired = "v1ultimateFired";
  static constexpr const char* selectedLanguage = "selected_language";
  static constexpr const char* nameChangeRight = "nameChangeRight";
  static constexpr const char* playerName = "playerName";
  static constexpr const char* discordJoined = "v1discordJoined";
  static std::string IsStageRewardCollected(const std::string& collectableId, int stage);

  static std::string latestVersion();  // tells which version of the game a run was saved by
};
