#include "engine/data/SaveFile.h"

#include "engine/data/Files.h"
#include "engine/data/Gzip.h"

namespace engine {
bool SaveFile::Exists() const { return Files::ExistsKept(path); }

Files::Found SaveFile::Load() {
  isLoaded = false;
  document = Json::Object();
  const Files::Found found = Files::ReadKept(path, [this](const std::string& bytes) {
    Json read = Json::Parse(Decompress(bytes));
    read.AsObject();  // throws when it is none
    document = std::move(read);
  });
  isLoaded = true;
  return found;
}

Files::Found SaveFile::LoadBelow() {
  Json changes = std::move(document);
  const Files::Found found = Load();
  for (auto& [key, entry] : changes.AsObject()) document.Set(key, std::move(entry));
  return found;
}

void SaveFile::Store() const {
  if (!isLoaded) throw Error(path + " has to be loaded before it is stored");
  const std::string text = document.ToText(true);
  try {
    Json::Parse(text);
  } catch (const JsonError&) {
    for (const auto& [key, entry] : document.AsObject()) json::At(key, [&] { Json::Parse(entry.ToText()); });
    throw;
  }
  Files::WriteKeeping(path, Compress(text));
}

bool SaveFile::Read(std::string_view key, const RecordInfo& info, void* record) const {
  const Json* entry = document.Find(key);
  if (entry) json::At(key, [&] { info.Read(*entry, record); });
  return entry;
}

void SaveFile::Write(std::string_view key, const RecordInfo& info, const void* record) {
  Json entry;
  info.Write(record, entry);
  document.Set(key, std::move(entry));
}

}  // namespace engine
