#include "engine/physics/Collider.h"

#include <glm/glm.hpp>

#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"

namespace engine {

COMPONENT(CircleCollider);
COMPONENT(BoxCollider);

Body* Collider::GetBody() const {
  Body* body = Object().GetInParents<Body>();
  return body && body->IsActiveAndEnabled() && !body->IsDoomed() ? body : nullptr;
}

void Collider::OnEnable() { Physics::Add(*this); }
void Collider::OnDisable() { Physics::Remove(*this); }

Vec2 Collider::Center() const {
  return offset == Vec2(0) ? Vec2(Object().Position()) : Vec2(Object().ToWorld(Vec3(offset, 0)));
}

Footprint CircleCollider::Measure() const {
  const Vec3 scale = glm::abs(Object().WorldScale());
  const float worldRadius = std::max(radius, 0.0f) * std::max(scale.x, scale.y);
  return {Center(), {1, 0}, Vec2(worldRadius), true};
}

Footprint BoxCollider::Measure() const {
  const Vec3 scale = glm::abs(Object().WorldScale());
  const Vec2 axis = Normalized(Vec2(Object().Right()));
  return {Center(), axis == Vec2(0) ? Vec2(1, 0) : axis, glm::max(size, Vec2(0)) * 0.5f * Vec2(scale), false};
}

}  // namespace engine
