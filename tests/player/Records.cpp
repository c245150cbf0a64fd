#include "player/Records.h"

#include <algorithm>

#include "base/save/AllRecords.h"
#include "base/save/SaveLoadManager.h"
#include "engine/data/Files.h"
#include "engine/data/SaveFile.h"

using engine::Json;

namespace {

// Zeros or nothing at all: a list that was just made for what is still to come loses nothing.
bool IsEmpty(const Json& value) {
  if (value.IsList()) return std::ranges::all_of(value.AsList(), IsEmpty);
  if (value.IsObject())
    return std::ranges::all_of(value.AsObject(), [](const auto& each) { return IsEmpty(each.second); });
  if (value.IsNumber()) return value.AsNumber() == 0;
  return value.IsNull() || (value.IsBool() && !value.AsBool()) || (value.IsText() && value.AsText().empty());
}

// Which lessons are due is worked out anew whenever the menu wants to know; what has flown in, at each start.
void DropWhatIsWorkedOut(Json& record, std::string_view name) {
  if (name == "MetaChestData") record.Remove("lastKeys"), record.Remove("lastProgress");
  if (name == "TutorialData")
    std::erase_if(record.AsObject(), [](const auto& each) { return each.first.starts_with("show"); });
}

}  // namespace

std::string FindDifference(const Json& before, const Json& now, const std::string& place) {
  if (before == now || (IsEmpty(before) && IsEmpty(now))) return "";
  if (before.IsObject() && now.IsObject()) {
    for (const auto& [key, value] : now.AsObject()) {
      const Json* same = before.Find(key);
      const std::string found = FindDifference(same ? *same : Json(), value, place + "." + key);
      if (!found.empty()) return found;
    }
    for (const auto& [key, value] : before.AsObject()) {
      if (!now.Find(key) && !IsEmpty(value)) return place + "." + key + " is gone: " + value.ToText();
    }
    return "";
  }
  if (before.IsList() && now.IsList() && before.AsList().size() == now.AsList().size()) {
    for (size_t i = 0; i < now.AsList().size(); i++) {
      const std::string found = FindDifference(before.AsList()[i], now.AsList()[i], place + "." + std::to_string(i));
      if (!found.empty()) return found;
    }
    return "";
  }
  return place + ": " + now.ToText() + " was " + before.ToText();
}

std::string FindUnsaved() {
  SaveLoadManager::SaveAllDirty();
  engine::SaveFile file(engine::Files::PersistentFolder() + "/" + SavePrefix::kSaveFile);
  file.Load();
  for (const SaveLoadManager::RecordType* type : SaveLoadManager::RecordTypes()) {
    const std::shared_ptr<Savable>* record = AllRecords().Find(type->prefix);
    Json stored, now;
    if (!record || !file.Read(type->prefix, stored)) continue;
    file.Write(type->prefix, *type->info, type->self(record->get()));
    file.Read(type->prefix, now);
    now = Json::Parse(now.ToText());  // numbers as they come from a file
    for (Json* each : {&stored, &now}) DropWhatIsWorkedOut(*each, type->info->Name());
    const std::string found = FindDifference(stored, now, type->info->Name());
    if (!found.empty()) return found;
  }
  return "";
}
