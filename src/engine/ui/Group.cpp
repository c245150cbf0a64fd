#include "engine/ui/Group.h"

#include "engine/core/SceneObject.h"

namespace engine {

COMPONENT(Group);
COMPONENT(Mask);

bool Group::IsInteractable(const SceneObject& object) {
  for (const SceneObject* each = &object; each; each = each->Parent()) {
    const Group* group = each->Get<Group>();
    if (group && group->IsEnabled() && !group->isInteractable) return false;
  }
  return true;
}

}  // namespace engine
