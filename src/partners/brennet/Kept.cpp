#include "partners/brennet/Kept.h"

#include "engine/core/Guard.h"
#include "engine/data/Files.h"

using namespace engine;

namespace brennet {

std::string Kept::PathOf(const std::string& name) { return Files::PersistentFolder() + "/Brennet/" + name; }

bool Kept::Exists(const std::string& name) { return Files::ExistsKept(PathOf(name)); }

bool Kept::Read(const std::string& name, const std::function<void(const std::string&)>& take) {
  const std::string path = PathOf(name);
  Files::Found found = Files::Found::Nothing;
  Guarded(path, [&] { found = Files::ReadKept(path, take); });
  return found != Files::Found::Nothing;
}

void Kept::Delete(const std::string& name) {
  for (const std::string& path : {PathOf(name), Files::PreviousOf(PathOf(name))}) {
    Guarded(path, [&path] { Files::Delete(path); });
  }
}

bool Kept::WriteFile(const std::string& name, const Json& json) {
  const std::string path = PathOf(name);
  return Guarded(path, [&] { Files::WriteKeeping(path, json.ToText(true)); });
}

}  // namespace brennet
