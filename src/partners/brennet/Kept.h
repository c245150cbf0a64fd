#pragma once
#include <string>

#include "engine/data/Json.h"
#include "engine/data/Record.h"

namespace brennet {

// What the publisher would remember of a player: records in files of their own below `Brennet/` in the persistent
// folder. Without that folder he is a new one to the publisher; his saved game is elsewhere.
class Kept {
 public:
  static std::string PathOf(const std::string& name);

  // False, and the record as it was, when there is none that can be read; a damaged one is put aside.
  template <class T>
  static bool Read(const std::string& name, T& record) {
    using engine::ReadJson;
    return Read(name, [&record](const engine::Json& json) { ReadJson(json, record); });
  }
  // A disk that refuses it is told in the log: the game goes on with what is in memory.
  template <class T>
  static void Write(const std::string& name, const T& record) {
    using engine::WriteJson;
    engine::Json json;
    WriteJson(record, json);
    WriteFile(name, json);
  }

  static void Delete(const std::string& name);

 private:
  static bool Read(const std::string& name, const std::function<void(const engine::Json&)>& take);
  static void WriteFile(const std::string& name, const engine::Json& json);
};

}  // namespace brennet
