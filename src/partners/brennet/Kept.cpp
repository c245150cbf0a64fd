#include "partners/brennet/Kept.h"

#include "engine/core/Guard.h"
#include "engine/data/Files.h"

using namespace engine;

namespace brennet {

std::string Kept::PathOf(const std::string& name) { return Files::PersistentFolder() + "/Brennet/" + name; }

bool Kept::Read(const std::string& name, const std::function<void(const Json&)>& take) {
  const std::string path = PathOf(name);
  bool isThere = false;
  const bool isSound = Guarded(path, [&] {
    const std::optional<std::string> text = Files::Read(path);
    if (text) take(Json::Parse(*text));
    isThere = text.has_value();
  });
  if (!isSound) Guarded(path, [&path] { Files::PutAside(path); });
  return isThere;
}

void Kept::Delete(const std::string& name) {
  const std::string path = PathOf(name);
  Guarded(path, [&path] { Files::Delete(path); });
}

void Kept::WriteFile(const std::string& name, const Json& json) {
  const std::string path = PathOf(name);
  Guarded(path, [&] { Files::Write(path, json.ToText(true)); });
}

}  // namespace brennet
