#include "base/settings/RemoteConfigBinding.h"

#include <algorithm>
#include <charconv>

#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/OrvellLog.h"
#include "engine/core/Log.h"
#include "engine/data/Numbers.h"
#include "engine/data/Text.h"

using namespace engine;

namespace orvell {

using Binding = OrvellFrameworkSettingsRemoteConfigExtension;

namespace {

std::optional<bool> ReadFlag(const std::string& text) {
  const auto isOneOf = [&text](std::initializer_list<const char*> words) {
    return std::any_of(words.begin(), words.end(),
                       [&text](const char* word) { return EqualsIgnoringCase(text, word); });
  };
  if (isOneOf({"1", "true", "t", "yes", "y", "on"})) return true;
  if (isOneOf({"0", "false", "f", "no", "n", "off", ""})) return false;
  return {};
}

template <class T>
T ReadNumber(std::string_view text) {
  T value{};
  if (text.starts_with('+')) text.remove_prefix(1);
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size())
    throw JsonError("'" + std::string(text) + "' is no number");
  return value;
}

template <class T>
T ReadNumberFor(const FieldInfo& field, std::string_view text) {
  const T value = ReadNumber<T>(text);
  const auto* limits = field.Find<Within>();
  const auto number = static_cast<float>(value);
  if (!limits || (number >= limits->least && number <= limits->most)) return value;
  throw JsonError(fmt::format("{} is not from {} to {}", value, limits->least, limits->most));
}

// Into the setting's own type; throws when the text doesn't fit it.
void Convert(const std::string& key, const std::string& text, const FieldInfo& field, void* value) {
  using Kind = ValueType::Kind;
  const std::string number = ReplaceAll(Trim(text), ",", ".");
  switch (field.type->kind) {
    case Kind::Whole:
      *static_cast<int*>(value) = ReadNumberFor<int>(field, number);
      break;
    case Kind::Single:
      *static_cast<float*>(value) = ReadNumberFor<float>(field, number);
      break;
    case Kind::Double:
      *static_cast<double*>(value) = ReadNumber<double>(number);
      break;
    case Kind::Flag: {
      const std::optional<bool> flag = ReadFlag(text);
      if (!flag) throw JsonError("Config source is not a boolean value for [" + key + "]!");
      *static_cast<bool*>(value) = *flag;
      break;
    }
    case Kind::Enum: {
      // Names in their exact letter case only.
      const EnumInfo& names = *field.type->names();
      const auto found = std::find_if(names.Values().begin(), names.Values().end(),
                                      [&text](const auto& each) { return each.first == text; });
      *static_cast<int*>(value) = found != names.Values().end() ? found->second : ReadNumber<int>(text);
      break;
    }
    default:
      field.type->read(Json(text), value);
  }
}

void Write(OrvellFrameworkSettings& settings, const std::string& key, const std::string& text) {
  const Binding::Fields* fields = Binding::GetConfigDictionary().Find(key);
  if (!fields) return;
  for (const FieldInfo* field : *fields) {
    const std::string type = field->type->name;
    try {
      Convert(key, text, *field, field->In(&settings));
      Json stored;
      field->type->write(field->In(&settings), stored);
      OrvellLog::Log(Binding::TAG, FillIn("[{0}]:[{1} - {2}] - {3}", key, text, TextOfValue(stored), type));
    } catch (const Error& e) {
      OrvellLog::LogE(Binding::TAG, FillIn("[{0}]:[{1} - {2}] - {3} - Ex:{4}", key, text, "", type, e.what()));
      OrvellLog::LogW(Binding::TAG,
                      FillIn("InApp default config value will be used for [{0}] => Source:{1} - Target:{2} - Type:{3}",
                             key, text, "", type));
    }
  }
}

}  // namespace

std::string TextOfValue(const Json& value) {
  if (value.IsText()) return value.AsText();
  if (value.IsBool()) return value.AsBool() ? "True" : "False";
  if (value.IsNull()) return "";
  std::string text;
  value.VisitNumber([&text](auto number) { text = ToValueText(number); });
  return text.empty() ? value.ToText() : text;
}

bool OrvellConfigValue::BooleanValue() const {
  const std::optional<bool> flag = ReadFlag(value);
  if (!flag) throw JsonError(FillIn("ConfigValue '{0}' is not a boolean value", value));
  return *flag;
}
double OrvellConfigValue::DoubleValue() const { return ReadNumber<double>(Trim(value)); }
int64_t OrvellConfigValue::LongValue() const { return ReadNumber<int64_t>(Trim(value)); }

const Map<std::string, Binding::Fields>& Binding::GetConfigDictionary() {
  static const Map<std::string, Fields> dictionary = [] {
    Map<std::string, Fields> made = Map<std::string, Fields>::New();
    for (const FieldInfo& field : OrvellFrameworkSettings::Record().Fields()) {
      if (field.Find<Local>()) continue;
      const Remote* remote = field.Find<Remote>();
      made[remote ? remote->key : field.name].push_back(&field);
    }
    return made;
  }();
  return dictionary;
}

Map<std::string, Json> Binding::GetConfigValues(const OrvellFrameworkSettings& settings) {
  Map<std::string, Json> values = Map<std::string, Json>::New();
  for (const auto& [key, fields] : GetConfigDictionary()) {
    fields[0]->type->write(fields[0]->In(&settings), values[key]);
  }
  return values;
}

std::optional<Json> Binding::GetConfigValue(const OrvellFrameworkSettings& settings, const std::string& configKey) {
  const Map<std::string, Json> values = GetConfigValues(settings);
  const Json* value = values.Find(configKey);
  return value ? std::optional(*value) : std::nullopt;
}

void Binding::SetConfigValueObject(OrvellFrameworkSettings& settings, const std::string& configKey,
                                   const Json& configValue) {
  if (!configValue.IsNull()) Write(settings, configKey, TextOfValue(configValue));
}

void Binding::SetConfigValueOrvell(OrvellFrameworkSettings& settings, const std::string& configKey,
                                   const OrvellConfigValue& configValue) {
  Write(settings, configKey, configValue.StringValue());
}

std::vector<std::vector<std::string>> Binding::CreateCsvMatrix(const std::optional<std::string>& csv) {
  if (!csv) {
    Log::Error("CSV File is null.");
    return {};
  }
  std::vector<std::vector<std::string>> rows;
  for (const std::string_view line : Split(*csv, '\n')) {
    const std::vector<std::string_view> cells = Split(line, ',');
    const size_t count = rows.empty() ? cells.size() : rows[0].size();
    if (cells.size() < count) throw Error("row " + std::to_string(rows.size()) + " of the file lacks cells");
    rows.emplace_back(cells.begin(), cells.begin() + static_cast<ptrdiff_t>(count));
  }
  return rows;
}

}  // namespace orvell
