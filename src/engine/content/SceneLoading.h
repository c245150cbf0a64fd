#pragma once
#include "engine/content/AssetRef.h"
#include "engine/core/Task.h"

namespace engine {

// The loading of a scene, asked about once a frame by loading screens.
class SceneLoading {
 public:
  enum class Status { None, Succeeded, Failed };

  Status GetStatus() const;
  float Progress() const;  // 0 to 1
  Task<> End() const { return work; }

 private:
  friend SceneLoading LoadScene(const AssetRef& scene);
  Task<> work;
};

// A scene is a template whose children become the roots. It replaces the present one at the frame's end: the old
// scene's objects are gone before the new ones are made. When it can't be read, the old one stays.
SceneLoading LoadScene(const AssetRef& scene);

// Loads a scene at once, between two frames. Throws when it can't be read.
void LoadSceneNow(const AssetRef& scene);

}  // namespace engine
