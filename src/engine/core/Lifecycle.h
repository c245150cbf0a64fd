#pragma once
#include <span>

namespace engine {

class Component;
class SceneObject;

// Runs the hooks of all components. App::Step calls the public part, scene objects the private one.
class Lifecycle {
 public:
  static void Start();  // starts what was switched on since the last call
  static void Update();
  static void LateUpdate();
  static void Destroy();  // all that was doomed in this frame, their tasks first

 private:
  friend class Component;
  friend class Scene;
  friend class SceneObject;

  struct Lists;

  static void Activate(std::span<SceneObject* const> tops);  // activates these and all active ones below
  static void Deactivate(SceneObject& top);
  static void Wire(Component& component, void (Component::*hook)(), const char* name);  // Awake and Start
  static void Wake(Component& component);
  static void Enable(Component& component);  // wakes the component if that is due
  static void Disable(Component& component);
  static void DestroyNow(SceneObject& top);  // children before parents
  static void DestroyNow(Component& component);
  static void Doom(SceneObject& top);
  static void Doom(Component& component);
};

}  // namespace engine
