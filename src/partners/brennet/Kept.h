#pragma once
#include <functional>
#include <string>

#include "engine/data/ToJson.h"

namespace brennet {

// What the publisher would remember of a player: records in files of their own below `Brennet/` in the persistent
// folder. Without that folder he is a new one to the publisher; his saved game is elsewhere.
class Kept {
 public:
  static std::string PathOf(const std::string& name);
  static bool Exists(const std::string& name);

  // The one before stands in for a damaged record. False, and the record as it was, when there is none either.
  template <class T>
  static bool Read(const std::string& name, T& record) {
    return Read(name, [&record](const std::string& text) { record = engine::FromJson<T>(engine::Json::Parse(text)); });
  }
  // False, and a line in the log, when the disk refuses it: the game goes on with what is in memory.
  template <class T>
  static bool Write(const std::string& name, const T& record) {
    return WriteFile(name, engine::ToJson(record));
  }

  static void Delete(const std::string& name);

 private:
  static bool Read(const std::string& name, const std::function<void(const std::string&)>& take);
  static bool WriteFile(const std::string& name, const engine::Json& json);
};

}  // namespace brennet
