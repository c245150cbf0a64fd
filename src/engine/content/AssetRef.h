#pragma once
#include <functional>
#include <string>

#include "engine/core/SharedText.h"

namespace engine {

class Json;

// Names an asset: its path below assets/ without ending ("enemies/zombie"), or a picture ("emoji/bat"). An empty one
// is valid data and names nothing.
class AssetRef {
 public:
  AssetRef() = default;
  AssetRef(const std::string& path) : path(path) {}
  AssetRef(const char* path) : path(path) {}

  const std::string& Path() const { return path.Get(); }
  bool IsValid() const { return !path.IsEmpty(); }
  bool operator==(const AssetRef&) const = default;

 private:
  SharedText path;
};

void ReadJson(const Json& from, AssetRef& ref);  // in our own files it must name something that exists
void WriteJson(const AssetRef& ref, Json& to);

}  // namespace engine

template <>
struct std::hash<engine::AssetRef> {
  size_t operator()(const engine::AssetRef& ref) const { return std::hash<std::string>()(ref.Path()); }
};
