#include "engine/data/SaveFile.h"

#include "engine/core/Log.h"
#include "engine/data/Files.h"
#include "engine/data/Gzip.h"

namespace engine {
namespace {

Json Parse(const std::string& bytes) {
  Json document = Json::Parse(Decompress(bytes));
  document.AsObject();  // throws when it is none
  return document;
}

}  // namespace

bool SaveFile::Exists() const { return Files::Exists(path); }

void SaveFile::Load() {
  document = Json::Object();
  const std::optional<std::string> bytes = Files::Read(path);
  if (!bytes) return;
  try {
    document = Parse(*bytes);
  } catch (const Error& damage) {
    const std::optional<std::string> previous = Files::Read(Files::PreviousOf(path));
    if (!previous) throw Error(path + " is damaged: " + damage.what());
    document = Parse(*previous);
    Log::Error("{} is damaged ({}): the previous one is used, the damaged one kept as {}.damaged", path, damage.what(),
               path);
    Files::Write(path + ".damaged", *bytes);
    Files::Write(path, *previous);
  }
}

void SaveFile::Store() const { Files::WriteKeeping(path, Compress(document.ToText(true))); }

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
