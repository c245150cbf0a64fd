/*
 * Makes a pooled physics object for each entity that names a template, and fits it to the entity's
 * components. Scale and rotation come first, then body and collider, which are stored on the
 * entity for other systems; then object and entity are linked, and the object moves from the
 * origin to its place.
 */
#include "run/combat/AddPhysicsObjectSystem.h"

#include <cmath>

#include "ecs/EntityLink.h"
#include "engine/core/Guard.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "run/world/PoolManager.h"

using engine::SceneObject;
using engine::Vec3;

namespace {

constexpr float kRunnerMass = 10;

}  // namespace

AddPhysicsObjectSystem::AddPhysicsObjectSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(GameMatcher::PhysicsPrefab)),
      game(contexts.game),
      objects(SceneObject::Make("Physics Objects")) {}

void AddPhysicsObjectSystem::React(const std::vector<GameEntity*>& entities) {
  for (GameEntity* entity : entities) {  // an entity with a faulty template doesn't keep the others from getting theirs
    engine::Guarded(*this, "Add", [&] { Add(*entity); });
  }
}

void AddPhysicsObjectSystem::Add(GameEntity& e) const {
  if (e.isProjectile() && !e.hasId()) e.AddId(e.creationIndex());  // contacts name a projectile by its id
  SceneObject& object = *(*PoolManager::instance)->Instantiate(e.physicsPrefab().value, Vec3(0), objects, {1, 0, 0, 0});
  object.SetActive(true);
  if (e.hasSize()) object.SetLocalScale(object.LocalScale() * e.size().value);
  // Replaces the template's scale, and one set from the size, instead of multiplying it. A loot
  // radius of 50 gives a scale of 1.5.
  if (e.isXp()) object.SetLocalScale(Vec3(1 + game.playerEntity()->lootRadius().value / 100));
  e.AddPhysicsGO(&object);
  if (e.hasRotation()) {
    const Vec3 way = e.rotation().value;
    // The quarter turn means that templates point down when unrotated: the way (0, -1) gives -90 +
    // 90 = 0 degrees.
    object.SetEuler({0, 0, glm::degrees(std::atan2(way.y, way.x)) + 90});
  }
  AddBody(e, object);
  AddCollider(e, object);
  ecs::EntityLink::Link(object, e);
  object.SetPosition(e.position().value);
}

void AddPhysicsObjectSystem::AddBody(GameEntity& e, SceneObject& object) const {
  auto* body = object.Get<engine::Body>();
  if (!body) return;
  if (e.hasMass()) body->mass = e.mass().value;
  // Comes after the entity's own mass and overrides it.
  if (e.isSwarm() || e.isRunner1() || e.isRunner2()) body->mass = kRunnerMass;
  e.AddRigidbody(body);
}

void AddPhysicsObjectSystem::AddCollider(GameEntity& e, SceneObject& object) const {
  auto* collider = object.Get<engine::Collider>();
  if (!collider) return;
  // An entity with a radius needs a template with a circle collider.
  if (e.hasRadius()) object.Need<engine::CircleCollider>()->radius = e.radius().value;
  e.AddCollider(collider);
  if (e.hasSpawnAnimation()) collider->SetEnabled(false);  // in the frame in which it is thrown: world/Cleanups.cpp
  // Acts in two of four cases: an active chest gets its collider enabled, and an inactive entity
  // that is no chest gets it disabled. In the other two the collider stays as it was.
  if (e.isGuardianEncounter() && e.isChest() == e.isActive()) collider->SetEnabled(e.isChest());
}
