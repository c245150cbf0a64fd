#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Map.h"
#include "engine/data/Json.h"
#include "engine/data/Record.h"

namespace orvell {

class OrvellFrameworkSettings;

// Marks of a setting: its key in the remote configuration when that differs from its name, or that it has none.
class Remote final : public engine::FieldMark {
 public:
  explicit Remote(const char* key) : key(key) {}
  const char* key;
};
class Local final : public engine::FieldMark {};
// Limits beyond which nobody could play: such a number is ignored like one that can't be read.
class Within final : public engine::FieldMark {
 public:
  Within(float least, float most) : least(least), most(most) {}
  float least, most;
};

// A configuration value given as text.
class OrvellConfigValue {
 public:
  explicit OrvellConfigValue(std::string value) : value(std::move(value)) {}
  const std::string& StringValue() const { return value; }
  bool BooleanValue() const;  // these three throw when the text isn't of that type
  double DoubleValue() const;
  int64_t LongValue() const;

 private:
  std::string value;
};

// Reads and writes settings by their remote keys. Keys are exact; a value that doesn't convert leaves its setting
// alone.
class OrvellFrameworkSettingsRemoteConfigExtension {
 public:
  static constexpr const char* TAG = "RemoteConfigEx";
  using Fields = std::vector<const engine::FieldInfo*>;

  static const engine::Map<std::string, Fields>& GetConfigDictionary();  // in the order of the settings
  static engine::Map<std::string, engine::Json> GetConfigValues(const OrvellFrameworkSettings& settings);
  static std::optional<engine::Json> GetConfigValue(const OrvellFrameworkSettings& settings,
                                                    const std::string& configKey);
  static void SetConfigValueObject(OrvellFrameworkSettings& settings, const std::string& configKey,
                                   const engine::Json& configValue);
  static void SetConfigValueOrvell(OrvellFrameworkSettings& settings, const std::string& configKey,
                                   const OrvellConfigValue& configValue);

  // Rows and cells of a comma-separated text. Nothing is quoted there.
  static std::vector<std::vector<std::string>> CreateCsvMatrix(const std::optional<std::string>& csv);
};

// How a value reads as text: "True", plain digits, texts as they are, all else as JSON.
std::string TextOfValue(const engine::Json& value);

}  // namespace orvell
