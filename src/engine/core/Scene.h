#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Memory.h"

namespace engine {

class SceneObject;

// A set of root objects. One is the active scene: new roots belong to it.
class Scene {
 public:
  static Scene* Make(std::string_view name);  // the first one becomes the active scene
  static Scene* Active();
  static std::vector<Scene*> All();           // the loaded ones, the one for surviving objects included
  static void KeepAlways(SceneObject* root);  // the root survives scene changes, with all below it
  static void UnloadAll();                    // at the end of the program or of a test

  void Activate();
  // The children of an object that is not active become roots: all of them are awake before the first is enabled.
  void TakeRoots(SceneObject& holder);
  // OnDisable and OnDestroy run for everything left in it, at once. The scene is gone then.
  void Unload();

  const std::string& Name() const { return name; }
  const FreeListVector<SceneObject*>& Roots() const { return roots; }
  bool IsLive() const { return live; }
  bool IsSurviving() const { return this == &Surviving(); }  // where KeepAlways puts roots

 private:
  friend class SceneObject;
  Scene(std::string_view name, bool live) : name(name), live(live) {}
  void DestroyRoots();
  static Scene& Surviving();
  static Scene& Prototypes();

  std::string name;
  bool live;  // false: none of its objects is active
  FreeListVector<SceneObject*> roots;
};

}  // namespace engine
