#pragma once
#include <functional>
#include <string>

namespace engine {

class Json;

// Names an asset: its path below assets/ without ending ("enemies/zombie"), or a picture ("emoji/bat"). An empty one
// is valid data and names nothing.
class AssetRef {
 public:
  AssetRef() = default;
  AssetRef(std::string path) : path(std::move(path)) {}
  AssetRef(const char* path) : path(path) {}

  const std::string& Path() const { return path; }
  bool IsValid() const { return !path.empty(); }
  bool operator==(const AssetRef&) const = default;

 private:
  std::string path;
};

void ReadJson(const Json& from, AssetRef& ref);  // in our own files it must name something that exists
void WriteJson(const AssetRef& ref, Json& to);

}  // namespace engine

template <>
struct std::hash<engine::AssetRef> {
  size_t operator()(const engine::AssetRef& ref) const { return std::hash<std::string>()(ref.Path()); }
};
