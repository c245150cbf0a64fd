#pragma once
#include <string>

#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/data/Record.h"

namespace engine {

// A key-value file: one compressed JSON document with an entry per key. Changes happen in a copy in memory that is read
// from the file first and stored as a whole, so that entries nobody wrote stay as they were.
class SaveFile {
 public:
  explicit SaveFile(std::string path) : path(std::move(path)) {}  // nothing is read yet

  bool Exists() const;
  // A missing file is an empty copy. For a damaged one the previous one is taken, when that is sound; else this throws
  // and all files stay as they are.
  Files::Found Load();
  // As Load, for a copy that holds changes already: these count, and the rest comes from the file.
  Files::Found LoadBelow();
  // Throws when it fails, or when nothing was loaded that it could be a change of; the old file is whole then.
  void Store() const;

  bool Has(std::string_view key) const { return document.Find(key); }
  bool Remove(std::string_view key) { return document.Remove(key); }
  // False when there is no such entry; throws JsonError when it is of another type.
  template <class T>
  bool Read(std::string_view key, T& value) const {
    const Json* entry = document.Find(key);
    if (entry) json::At(key, [&] { ReadJson(*entry, value); });
    return entry;
  }
  bool Read(std::string_view key, const RecordInfo& info, void* record) const;
  template <class T>
  void Write(std::string_view key, const T& value) {
    Json entry;
    WriteJson(value, entry);
    document.Set(key, std::move(entry));
  }
  void Write(std::string_view key, const RecordInfo& info, const void* record);

 private:
  std::string path;
  Json document = Json::Object();
  bool isLoaded = false;
};

}  // namespace engine
