#include "base/settings/OrvellFrameworkSettings.h"

#include <algorithm>

#include "engine/content/Assets.h"
#include "engine/core/Log.h"
#include "engine/data/Text.h"
#include "engine/device/Device.h"

using namespace engine;

namespace orvell {

namespace {

// Designers write settings that are JSON texts to the game as plain JSON; long ones stand in files of their own.
std::shared_ptr<void> ReadSettings(const std::string&, engine::Json data) {
  for (auto& [key, value] : data.AsObject()) {
    const engine::FieldInfo* field = OrvellFrameworkSettings::Record().FindKey(key);
    if (!field || field->type != &engine::TypeOf<std::optional<std::string>>() || value.IsText()) continue;
    if (const engine::Json* file = value.Find("use")) value = engine::Assets::ReadFields(file->AsText());
    value = value.ToText();
  }
  return engine::ReadRecordAsset(data, std::make_shared<OrvellFrameworkSettings>(), OrvellFrameworkSettings::Record());
}
[[maybe_unused]] const bool isKind =
    (engine::Assets::AddKind({&typeid(OrvellFrameworkSettings), "OrvellFrameworkSettings", ReadSettings}), true);

}  // namespace

namespace {

using Rows = std::vector<GameKeysData>;
using Ids = std::vector<OrvellPlatformSpecificString>;

std::optional<std::string> FirstValue(const Rows& rows, RunningPlatform platform) {
  const auto found =
      std::find_if(rows.begin(), rows.end(), [platform](const auto& row) { return row.Platform == platform; });
  return found == rows.end() ? std::nullopt : std::optional(found->Value);
}

OrvellPlatformSpecificString ValuesOf(const Rows& rows) {
  return {FirstValue(rows, RunningPlatform::IPhone), FirstValue(rows, RunningPlatform::Android)};
}

template <class Test>
Rows Chosen(const Rows& rows, Test&& test) {
  Rows chosen;
  std::copy_if(rows.begin(), rows.end(), std::back_inserter(chosen), test);
  return chosen;
}

void SetKey(const Rows& rows, const char* data, OrvellPlatformSpecificString& key) {
  const Rows own = Chosen(rows, [data](const GameKeysData& row) {
    return row.Type.find("GameAnalytics") != std::string::npos && row.Data.find(data) != std::string::npos;
  });
  if (own.empty()) return;
  key = ValuesOf(own);
  for (std::optional<std::string>* value : {&key.iOS, &key.android}) {
    if (*value) *value = std::string(Trim(**value));
  }
}

// Ids of the attribution service's events whose names begin with `eventPrefix`, sorted by first row.
Ids ParseEvents(const Rows& rows, const std::string& eventPrefix) {
  Map<std::string, Rows> groups = Map<std::string, Rows>::New();
  for (const GameKeysData& row : rows) {
    if (row.Type.find("Adjust") != std::string::npos && row.Data.starts_with(eventPrefix))
      groups[row.Data].push_back(row);
  }
  Ids ids;
  for (const auto& [name, own] : groups) ids.push_back(ValuesOf(own));
  return ids;
}

// Replaces the ids. The file has no indices, so that each event keeps the index of its position.
template <class Event>
void RenewEvents(List<Event>& events, const Ids& ids, int Event::* index) {
  List<Event> renewed = List<Event>::New(static_cast<int>(ids.size()));
  for (int i = 0; i < renewed.Count(); i++) {
    renewed[i].eventId = ids[static_cast<size_t>(i)];
    if (i < events.Count()) renewed[i].*index = events[i].*index;
  }
  events = renewed;
}

Rows ParseRows(const std::optional<std::string>& csvFile) {
  const auto matrix = OrvellFrameworkSettingsRemoteConfigExtension::CreateCsvMatrix(csvFile);
  Rows rows;
  for (size_t i = 1; i < matrix.size(); i++) {
    const std::vector<std::string>& cells = matrix[i];
    if (cells.size() < 4) throw Error("a row of service keys needs four cells");
    const bool isAndroid = cells[2].find("Android") != std::string::npos;
    std::string value = cells[3];
    while (value.ends_with('\r')) value.pop_back();
    rows.push_back({cells[0], cells[1], isAndroid ? RunningPlatform::Android : RunningPlatform::IPhone, value});
  }
  return rows;
}

}  // namespace

const std::optional<std::string>& OrvellPlatformSpecificString::Value() const {
  return std::string_view(Device::Platform()) == "Android" ? android : iOS;
}

void OrvellPlatformSpecificString::SetValue(std::optional<std::string> value, RunningPlatform platform) {
  (platform == RunningPlatform::IPhone ? iOS : android) = std::move(value);
}

List<ReachLevelEvent> ReachLevelEventsData::GetReachLevelData() const {
  List<ReachLevelEvent> events = List<ReachLevelEvent>::New();
  for (const ReachLevelEventData& each : reachLevelEventData) events.Add(each.GetReachLevelEvent());
  return events;
}

bool OrvellFrameworkSettings::ParseFromCsv(const std::optional<std::string>& csvFile) {
  const Rows rows = ParseRows(csvFile);
  if (rows.empty()) {
    Log::Error("[OrvellFramework] Csv parse result is empty!");
    return false;
  }
  Log::Info("[OrvellFramework] Csv parse is successful!");
  ParseAnalytics(rows);
  ParseGAD(rows);
  return true;
}

void OrvellFrameworkSettings::ParseAnalytics(const Rows& rows) {
  SetKey(rows, "Game Key", GameAnalyticsKeys.GameKey);
  SetKey(rows, "Secret Key", GameAnalyticsKeys.SecretKey);
  RenewEvents(ReachDayEvents, ParseEvents(rows, "appopen_"), &ReachDayEvent::dayIndex);
  RenewEvents(ReachLevelEvents, ParseEvents(rows, "orvellevent_"), &ReachLevelEvent::levelIndex);
}

void OrvellFrameworkSettings::ParseGAD(const Rows& rows) {
  GADApplicationIdentifier =
      ValuesOf(Chosen(rows, [](const GameKeysData& row) { return row.Type.find("AdMob") != std::string::npos; }));
}

void OrvellFrameworkSettings::SetReachLevelEvents(const ReachLevelEventsData& data) {
  if (data.reachLevelEventData) ReachLevelEvents = data.GetReachLevelData();
}

bool OrvellFrameworkSettings::Validate() const {
  const std::string name = "OrvellFrameworkSettings";
  const ValidationResult result = SettingsValidator::Validate(*this);
  if (result.IsValid()) {
    Log::Info("{} is valid for use.", name);
    return true;
  }
  std::string report = name + " is invalid! Please check\n";
  for (const auto& [key, messages] : result.Errors) {
    report += "--" + key + "\n";
    for (const std::string& message : messages) report += "----" + message + "\n";
  }
  Log::Error("{}", report);
  return false;
}

}  // namespace orvell
