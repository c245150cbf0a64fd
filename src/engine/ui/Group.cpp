#include "engine/ui/Group.h"

#include <glm/glm.hpp>

#include "engine/core/SceneObject.h"

namespace engine {

COMPONENT(Group);
COMPONENT(Mask);

bool Group::Allows(const SceneObject& object, bool Group::* what) {
  for (const SceneObject* each = &object; each; each = each->Parent()) {
    const Group* group = each->Get<Group>();
    if (group && group->IsEnabled() && !(group->*what)) return false;
  }
  return true;
}

void Mask::SetMore(Vec2 low, Vec2 high) {
  softLow = glm::clamp(low, 0.0f, soft);
  softHigh = glm::clamp(high, 0.0f, soft);
}

}  // namespace engine
