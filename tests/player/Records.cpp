/*
 * Compares player records as Json and tells the differences in text for tests. FindDifference
 * stops at the first difference, while TellChanges collects them all; both take empty values as
 * alike. FindUnsaved compares the stored save with the records in memory, and AllOwned takes the
 * snapshots that TellChanges can compare.
 */
#include "player/Records.h"

#include <algorithm>

#include "base/save/AllRecords.h"
#include "base/save/SaveLoadManager.h"
#include "engine/data/Files.h"
#include "engine/data/SaveFile.h"
#include "engine/data/ToJson.h"
#include "run/state/GameStateSaveData.h"

using engine::Json;

namespace {

// Zeros or nothing at all: a list that was just made for what is still to come loses nothing.
bool IsEmpty(const Json& value) {
  // Lists and objects are empty when all they hold is, at any depth: [0, {"a": ""}] is, and so is
  // a list without entries.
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
  // Values that a run still writes in its last frame.
  if (name == "GameStateSaveData")
    for (const char* key : {"mapTaken", "encounterTypeStr", "encounterDone"}) record.Remove(key);
}

}  // namespace

std::string FindDifference(const Json& before, const Json& now, const std::string& place) {
  if (before == now || (IsEmpty(before) && IsEmpty(now))) return "";
  if (before.IsObject() && now.IsObject()) {
    for (const auto& [key, value] : now.AsObject()) {
      // A member that is new counts as changed from null, so it makes no difference while it holds
      // only zeros or nothing.
      const Json* same = before.Find(key);
      const std::string found = FindDifference(same ? *same : Json(), value, place + "." + key);
      if (!found.empty()) return found;
    }
    for (const auto& [key, value] : before.AsObject()) {
      if (!now.Find(key) && !IsEmpty(value)) return place + "." + key + " is gone: " + value.ToText();
    }
    // The objects aren't equal, yet all their differences lie between empty values, such as null
    // and 0.
    return "";
  }
  // Entries are compared by position, which needs equal lengths. Other lists are told whole by the
  // last line.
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
  // Stores all that is marked as changed. Whatever still differs from the file afterwards was
  // changed without a mark.
  SaveLoadManager::SaveAllDirty();
  engine::SaveFile file(engine::Files::PersistentFolder() + "/" + SavePrefix::kSaveFile);
  file.Load();
  for (const SaveLoadManager::RecordType* type : SaveLoadManager::RecordTypes()) {
    const std::shared_ptr<Savable>* record = AllRecords().Find(type->prefix);
    Json stored, now;
    // Passes over records that aren't loaded or aren't in the save, as there is nothing to
    // compare.
    if (!record || !file.Read(type->prefix, stored)) continue;
    // Writes into this file object only to get the record in its stored form. No Store follows, so
    // the save on disk stays as it is.
    file.Write(type->prefix, *type->info, type->self(record->get()));
    file.Read(type->prefix, now);
    now = Json::Parse(now.ToText());  // numbers change when they are written and read
    for (Json* each : {&stored, &now}) DropWhatIsWorkedOut(*each, type->info->Name());
    const std::string found = FindDifference(stored, now, type->info->Name());
    if (!found.empty()) return found;
  }
  return "";
}

std::string InWords(const Json& value) {
  // Gives six digits at most: 1234567 becomes "1.23457e+06".
  if (value.IsNumber()) return fmt::format("{:g}", value.AsNumber());
  std::string words;
  const auto add = [&words](const std::string& word) { words += (words.empty() ? "" : " ") + word; };
  if (value.IsList()) {
    for (const Json& each : value.AsList()) add(InWords(each));
    return "[" + words + "]";
  }
  if (!value.IsObject()) return value.IsNull() ? "nothing" : ToValueText(value);
  for (const auto& [key, member] : value.AsObject()) {
    constexpr std::string_view kNothing[] = {"0", "nothing", "False", "NONE", "[]", "{}"};
    const std::string word = InWords(member);
    // Members are judged by their words, so emptiness climbs up: {"a": {"b": 0}} gives "{}" for a
    // and then "{}" for the whole. A list [0] gives "[0]" and stays.
    if (std::ranges::find(kNothing, word) == std::end(kNothing)) add(key + "=" + word);
  }
  return "{" + words + "}";
}

Json AllOwned() {
  Json all = Json::Object();
  for (const SaveLoadManager::RecordType* type : SaveLoadManager::RecordTypes()) {
    const std::shared_ptr<Savable>* found = AllRecords().Find(type->prefix);
    // Records that aren't loaded are left out as well as the run, so whoever looks one up must
    // expect null.
    if (!found || type->info == &GameStateSaveData::Record()) continue;
    Json record;
    type->info->Write(type->self(found->get()), record);
    all.Set(type->info->Name(), record);
  }
  return all;
}

std::string TellChanges(const Json& before, const Json& now, const std::string& place) {
  if (before == now || (IsEmpty(before) && IsEmpty(now))) return "";
  // Without a place, names start the path: "CurrencyData.gold", not ".CurrencyData.gold".
  const std::string start = place.empty() ? "" : place + ".";
  const auto line = [&place](const std::string& words) { return "  " + place + words + "\n"; };
  std::string lines;
  if (before.IsObject() && now.IsObject()) {
    for (const auto& [key, value] : now.AsObject()) {
      const Json* same = before.Find(key);
      lines += TellChanges(same ? *same : Json(), value, start + key);
    }
    for (const auto& [key, value] : before.AsObject()) {
      if (!now.Find(key)) lines += line("." + key + " is gone");
    }
  } else if (before.IsList() && now.IsList() && before.AsList().size() == now.AsList().size()) {
    for (size_t i = 0; i < now.AsList().size(); i++) {
      lines += TellChanges(before.AsList()[i], now.AsList()[i], start + std::to_string(i));
    }
  } else if (before.IsList() && now.IsList()) {  // tells items that came or went, wherever they stood
    Json::List left = before.AsList();
    for (const Json& each : now.AsList()) {
      // Each match takes just one item out of left, so equal items are counted. From [a, a, b] to
      // [a, c], the lines are + c, - a and - b. An item that changed is told as one that came and
      // one that went.
      const auto found = std::ranges::find(left, each);
      found == left.end() ? void(lines += line(" + " + InWords(each))) : void(left.erase(found));
    }
    for (const Json& each : left) lines += line(" - " + InWords(each));
  } else if (before.IsNumber() && now.IsNumber()) {  // only the difference counts, not the old value
    // The sign is always written: from 30 to 100 gives "+70".
    lines = line(fmt::format(" {:+g}", now.AsNumber() - before.AsNumber()));
  } else {
    lines = line(": " + InWords(before) + " > " + InWords(now));
  }
  return lines;
}
