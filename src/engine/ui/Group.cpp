#include "engine/ui/Group.h"

#include <glm/glm.hpp>
#include <utility>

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

void Group::Rest() {
  resting.Cancel();
  catchesTouches = false;
}

void Group::RestUntil(std::function<bool()> isOver) {
  Rest();
  resting = Wait(std::move(isOver));
}

Task<> Group::Wait(std::function<bool()> isOver) {
  co_await WaitUntil(std::move(isOver));
  catchesTouches = true;
}

void Mask::SetMore(Vec2 low, Vec2 high) {
  softLow = glm::clamp(low, 0.0f, soft);
  softHigh = glm::clamp(high, 0.0f, soft);
}

}  // namespace engine
