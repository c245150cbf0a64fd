#pragma once
#include <string>
#include <vector>

#include "engine/data/Json.h"

// What the game tells, for engineers to read; nothing leaves the machine. Each start has a file of its own in events/
// in the persistent folder, a JSON line for each call. They are there at once, also when the program is killed.
class EventFile {
 public:
  static void Begin();   // a new file; before that nothing is written. The newest ten are kept
  static void Forget();  // deletes all files and ignores events until Begin

  // `taker`: the receiver; then the kind and the name, such as "device", "notice", "Full of energy".
  static void Write(const std::string& taker, const std::string& kind, const std::string& name,
                    const engine::Json& value = {}, const engine::Json::Object& parameters = {});

  // All events of the previous start, a short line each.
  static std::vector<std::string> Read();
};
