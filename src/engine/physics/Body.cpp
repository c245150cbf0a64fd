#include "engine/physics/Body.h"

#include "engine/core/SceneObject.h"
#include "engine/physics/Physics.h"

namespace engine {

COMPONENT(Body);
COMPONENT(Rope);

void Body::OnEnable() { Physics::Add(*this); }

void Body::OnDisable() {
  Physics::Remove(*this);
  nextPosition.reset();
  nextAngle.reset();
  heldUp = Vec2(0);
}

void Body::OnRenew() { velocity = Vec2(0); }

Vec2 Body::Position() const { return Vec2(Object().Position()); }
void Body::SetPosition(Vec2 value) { Object().SetPosition(Vec3(value, Object().Position().z)); }
float Body::Angle() const { return Object().Euler().z; }
void Body::SetAngle(float degrees) { Object().SetRotation(FromEuler({0, 0, degrees})); }

void Rope::OnEnable() { Physics::Add(*this); }
void Rope::OnDisable() { Physics::Remove(*this); }

}  // namespace engine
