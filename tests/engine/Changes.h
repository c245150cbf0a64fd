#pragma once
#include <string>
#include <utility>
#include <vector>

namespace engine {
class SceneObject;
}

// Tells what has changed in a tree of objects, by names: where they stand, and every field of their components. What a
// golden record of it holds needs no assertion of its own.
class Changes {
 public:
  explicit Changes(const engine::SceneObject& top) : top(top), before(Now()) {}
  std::string Since();  // changes since the last call, a line each

 private:
  using Values = std::vector<std::pair<std::string, std::string>>;
  Values Now() const;

  const engine::SceneObject& top;
  Values before;
};
