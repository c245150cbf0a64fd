#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/content/Assets.h"
#include "engine/core/SceneObject.h"

namespace engine {

// A tree of scene objects written as data; play makes copies of it. The README tells the format.
class Template {
 public:
  explicit Template(std::shared_ptr<SceneObject> prototype, std::string slot = {})
      : prototype(std::move(prototype)), slot(std::move(slot)) {}
  SceneObject& Prototype() const { return *prototype; }  // changes to it show in later copies

  const std::string& Slot() const { return slot; }  // the object below that takes what users add; empty: the top
  SceneObject* Copy(SceneObject* parent = nullptr) const { return prototype->Copy(parent); }
  SceneObject* Copy(Vec3 worldPosition, Quat worldRotation, SceneObject* parent = nullptr) const {
    return prototype->Copy(worldPosition, worldRotation, parent);
  }
  // The copy's component of that class, which the template must have.
  template <class T>
  T* Make(SceneObject* parent = nullptr) const {
    if (!prototype->Get<T>()) throw Error("'" + prototype->Name() + "' lacks the component asked for");
    return Copy(parent)->Get<T>();
  }

 private:
  std::shared_ptr<SceneObject> prototype;
  std::string slot;
};

// A key that a module understands on any object of a template, such as "size" for rectangles.
void AddTemplateKey(const char* key, std::function<void(SceneObject&, const Json&)> apply);

}  // namespace engine
