#include "run/flow/TearDownSystem.h"

#include "ecs/EntityLink.h"

TearDownSystem::TearDownSystem(Contexts& contexts)
    : game(contexts.game),
      shown(contexts.game.GetGroup(
          GameMatcher::AnyOf({GameMatcher::View, GameMatcher::PhysicsGO}).NoneOf({GameMatcher::Camera}))) {}

void TearDownSystem::TearDown() {
  for (GameEntity* entity : shown.All()) {
    entity->gettingDestroyed(true);
    entity->isInstant(true);
  }
  const auto camera = game.cameraEntity();
  if (!camera) return;
  engine::SceneObject* object = camera->hasView() ? camera->view().gameObject.Get() : nullptr;
  if (object && ecs::EntityLink::Of(*object)) ecs::EntityLink::Unlink(*object);
  camera->Destroy();
}
