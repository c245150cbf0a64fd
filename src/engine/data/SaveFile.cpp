/*
 * Holds a keyed JSON document in memory and exchanges it with a compressed file. Load parses the
 * file into values; Store turns changed values into compressed parts, joins them and then drops
 * the values. Reads afterwards unpack just the part they need. A stamp links the copy to the file
 * on disk, and changing the entries clears it.
 */
#include "engine/data/SaveFile.h"

#include <algorithm>

#include "engine/core/Error.h"

namespace engine {
namespace {

// An entry as it stands in the file. It must be readable before it may take the place of a good one.
GzipPart Pack(const std::string& key, const Json& value) {
  const std::string text = "{" + Json(key).ToText() + ":" + value.ToText() + "}";
  try {
    Json::Parse(text);
  } catch (const JsonError& e) {
    throw JsonError(key + ": " + e.what());
  }
  // Cuts the outer braces off again: {"a":1} has 7 characters, and the 5 from index 1 are "a":1.
  return CompressPart(std::string_view(text).substr(1, text.size() - 2));
}

}  // namespace

bool SaveFile::Exists() const { return Files::ExistsKept(path); }

Files::Found SaveFile::Load() {
  const std::optional<Files::Stamp> now = Files::StampOf(path);
  // Set, Take and Remove clear the stamp, so a Load after unstored changes reads the file again
  // and drops them.
  if (now && stamp == now) return Files::Found::File;
  // Stays false if reading throws, so Store refuses to write the emptied copy.
  isLoaded = false;
  stamp.reset();
  entries.clear();
  const Files::Found found = Files::ReadKept(path, [this](const std::string& bytes) {
    Json read = Json::Parse(Decompress(bytes));
    for (auto& [key, value] : read.AsObject()) Set(key, std::move(value));  // throws when it is no object
  });
  isLoaded = true;
  // The stamp dates from before the reading, so a file replaced meanwhile no longer matches it.
  if (found == Files::Found::File) stamp = now;
  return found;
}

void SaveFile::Store() {
  if (!isLoaded) throw Error(path + " has to be loaded before it is stored");
  static const GzipPart begin = CompressPart("{"), between = CompressPart(",\n"), end = CompressPart("}");
  std::vector<const GzipPart*> parts = {&begin};
  for (Entry& each : entries) {
    if (!each.stored) each.stored = std::make_shared<GzipPart>(Pack(each.key, *each.value));
    // With only the opening brace in the list, the first entry gets no comma.
    if (parts.size() > 1) parts.push_back(&between);
    parts.push_back(each.stored.get());
  }
  parts.push_back(&end);
  // If writing throws, no stamp remains and the next Load reads again.
  stamp.reset();
  Files::WriteKeeping(path, JoinParts(parts));
  stamp = Files::StampOf(path);
  for (Entry& each : entries) each.value.reset();
}

SaveFile::Entry* SaveFile::Find(std::string_view key) {
  const auto found = std::ranges::find(entries, key, &Entry::key);
  return found == entries.end() ? nullptr : &*found;
}

std::shared_ptr<const Json> SaveFile::ValueOf(std::string_view key) const {
  const Entry* entry = Find(key);
  if (!entry || entry->value) return entry ? entry->value : nullptr;
  // The unpacked value is not kept in the entry, so another read unpacks it again.
  const Json all = Json::Parse("{" + Decompress(JoinParts({entry->stored.get()})) + "}");
  return std::make_shared<Json>(all.AsObject().front().second);
}

void SaveFile::Set(std::string_view key, Json value) {
  stamp.reset();
  Entry* entry = Find(key);
  if (!entry) entry = &entries.emplace_back(std::string(key));
  entry->value = std::make_shared<Json>(std::move(value));
  // Without this, Store would write the old compressed part.
  entry->stored.reset();
}

void SaveFile::Take(SaveFile&& changes) {
  for (Entry& each : changes.entries) {
    Entry* known = Find(each.key);
    (known ? *known : entries.emplace_back()) = std::move(each);
  }
  stamp.reset();
}

bool SaveFile::Remove(std::string_view key) {
  stamp.reset();
  return std::erase_if(entries, [key](const Entry& each) { return each.key == key; }) > 0;
}

bool SaveFile::Read(std::string_view key, const RecordInfo& info, void* record) const {
  const std::shared_ptr<const Json> entry = ValueOf(key);
  if (entry) json::At(key, [&] { info.Read(*entry, record); });
  return entry != nullptr;
}

void SaveFile::Write(std::string_view key, const RecordInfo& info, const void* record) {
  Json entry;
  info.Write(record, entry);
  Set(key, std::move(entry));
}

}  // namespace engine
