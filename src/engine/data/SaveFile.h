#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/data/Files.h"
#include "engine/data/Gzip.h"
#include "engine/data/Json.h"
#include "engine/data/Record.h"

namespace engine {

// A key-value file: one compressed JSON document with an entry per key. Changes happen in a copy in memory that is read
// from the file first and stored as a whole, so that entries nobody wrote stay as they were. A copy that lives on is
// cheap: nothing is read while the file is as it left it, and only entries that changed are compressed again.
class SaveFile {
 public:
  explicit SaveFile(std::string path) : path(std::move(path)) {}  // nothing is read yet

  bool Exists() const;
  // A missing file is an empty copy. For a damaged one the previous one is taken, when that is sound; else this throws
  // and all files stay as they are.
  Files::Found Load();
  // Throws when it fails, or when nothing was loaded that it could be a change of; the old file is whole then.
  void Store();

  bool Has(std::string_view key) const { return Find(key); }
  bool Remove(std::string_view key);
  // False when there is no such entry; throws JsonError when it is of another type.
  template <class T>
  bool Read(std::string_view key, T& value) const {
    const std::shared_ptr<const Json> entry = ValueOf(key);
    if (entry) json::At(key, [&] { ReadJson(*entry, value); });
    return entry != nullptr;
  }
  bool Read(std::string_view key, const RecordInfo& info, void* record) const;
  template <class T>
  void Write(std::string_view key, const T& value) {
    Json entry;
    WriteJson(value, entry);
    Set(key, std::move(entry));
  }
  void Write(std::string_view key, const RecordInfo& info, const void* record);
  void Set(std::string_view key, Json value);
  void Take(SaveFile&& changes);  // entries that were written into a copy of their own: these count

 private:
  struct Entry {
    std::string key;
    std::shared_ptr<const Json> value;       // null once it was stored: it can be read from its part
    std::shared_ptr<const GzipPart> stored;  // `"key": value`; null while it has yet to be compressed
  };
  Entry* Find(std::string_view key);  // null when there is none, as ValueOf
  const Entry* Find(std::string_view key) const { return const_cast<SaveFile*>(this)->Find(key); }
  std::shared_ptr<const Json> ValueOf(std::string_view key) const;

  std::string path;
  std::vector<Entry> entries;
  bool isLoaded = false;
  std::optional<Files::Stamp> stamp;  // of the file whose content this copy is; none: it may be that of no file
};

}  // namespace engine
