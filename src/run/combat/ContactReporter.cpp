#include "run/combat/ContactReporter.h"

#include "ecs/EntityLink.h"

ecs::Found<GameEntity> ContactReporter::Of(const engine::SceneObject& object) {
  return ecs::LinkedEntity<GameEntity>(object);
}

ecs::Found<GameEntity> ContactReporter::Other(const engine::Contact& contact) {
  return contact.object ? Of(*contact.object) : nullptr;
}

void ContactReporter::Report(Flag kind, Flag source, ecs::Found<GameEntity> touched, ecs::Found<GameEntity> attacker) {
  if (!touched || !attacker) return;
  GameEntity& event = *Game().CreateEntity();
  (event.*kind)(true);
  (event.*source)(true);
  event.AddPhysicInfo(touched->id().value, attacker->id().value);
}
