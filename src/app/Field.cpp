#include "app/Field.h"

#include <glm/glm.hpp>

#include "engine/content/Template.h"
#include "engine/core/Random.h"
#include "engine/physics/Physics.h"
#include "engine/world/Pointer.h"

using namespace engine;

COMPONENT(Field);
ASSET(Crowd);

namespace {

constexpr int kEnemies = 7;
constexpr float kGroundStep = 12;  // the ground's drawing repeats so often

}  // namespace

void Field::Start() {
  Physics::SetMeeting(kEnemies, kEnemies, Meeting::Push);
  const auto definition = Assets::Load<Crowd>(crowd);
  SceneObject* parent = SceneObject::Make("Crowd");
  for (const Crowd::Kind& kind : definition->kinds) {
    const auto creature = Assets::Load<Template>(kind.creature);
    for (int i = 0; i < kind.count; i++) {
      const Vec3 arm(Random::Range(definition->nearest, definition->farthest), 0, 0);
      const Vec3 place = RotateAround(arm, Vec3(0), Random::Range(0.0f, 360.0f));
      SceneObject* object = creature->Copy(place, Quat(1, 0, 0, 0), parent);
      members.push_back({object->Get<Body>(), kind.speed * Random::Range(0.8f, 1.2f)});
    }
  }
}

void Field::Update() {
  if (Pointer::IsPressed()) touchStart = Pointer::Position();
  const Vec2 drag = Pointer::IsHeld() ? Pointer::Position() - touchStart : Vec2(0);
  hero->velocity = glm::length(drag) > 10 ? Normalized(drag) * heroSpeed : Vec2(0);
  const Vec2 middle = hero->Position();
  if (hero->velocity.x != 0) hero->Object().SetRotation(LookRotation({hero->velocity.x, 0, 0}));
  for (const Member& member : members) {
    const Vec2 way = middle - member.body->Position();
    member.body->velocity = Normalized(way) * member.speed;
    if (std::abs(way.x) > 0.2f) member.body->Object().SetRotation(LookRotation({way.x, 0, 0}));
  }
  rig->SetPosition(Vec3(middle, 0));
  ground->SetPosition(Vec3(glm::round(middle / kGroundStep) * kGroundStep, 0));
}
