#include "engine/core/Component.h"

#include <string>
#include <string_view>

#include "engine/core/Lifecycle.h"
#include "engine/core/SceneObject.h"

namespace engine {
namespace {

std::vector<const ComponentType*>& Types() {
  static std::vector<const ComponentType*> types;
  return types;
}

}  // namespace

int ComponentType::NextId() {
  static int last = -1;
  return ++last;
}

void ComponentType::Register(ComponentType& type, const char* name) {
  if (Find(name)) throw Error(std::string("two components are named ") + name);
  type.name = name;
  Types().push_back(&type);
}

const ComponentType* ComponentType::Find(std::string_view name) {
  for (const ComponentType* type : Types()) {
    if (type->name == name) return type;
  }
  return nullptr;
}

const std::vector<const ComponentType*>& ComponentType::Registered() { return Types(); }

void Component::SetEnabled(bool value) {
  enabled = value;
  if (!object->IsActiveInTree()) return;
  if (enabled) {
    Lifecycle::Enable(*this);
  } else {
    Lifecycle::Disable(*this);
  }
}

void Component::Destroy() {
  if (removed) return;
  removed = true;
  object->DoomComponent(*this);
  Lifecycle::Doom(*this);
}

}  // namespace engine
