#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/physics/Contact.h"

// What the contact behaviours of templates share. A contact becomes an entity with `PhysicInfo`, which the hit systems
// handle in the next pass; a few behaviours act at once.
class ContactReporter : public engine::Component, public engine::ContactHandler {
 protected:
  using Flag = void (GameEntity::*)(bool);

  static GameContext& Game() { return Contexts::sharedInstance().game; }
  static float Now() { return Contexts::sharedInstance().gameState.time().value; }

  static ecs::Found<GameEntity> Of(const engine::SceneObject& object);
  ecs::Found<GameEntity> Own() const { return Of(Object()); }
  static ecs::Found<GameEntity> Other(const engine::Contact& contact);
  // Does nothing if either object has no entity.
  static void Report(Flag kind, Flag source, ecs::Found<GameEntity> touched, ecs::Found<GameEntity> attacker);
};
