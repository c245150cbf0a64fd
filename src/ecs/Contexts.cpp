#include "ecs/Contexts.h"

Contexts& Contexts::sharedInstance() {
  static auto* contexts = new Contexts;  // scene objects may release entities until the very end
  return *contexts;
}

void Contexts::Reset() {
  for (ecs::Context* context : allContexts()) context->Reset();
}

ecs::Found<GameEntity> GetEntityWithId(GameContext& context, int value) { return context.EntityWithId(value); }
ecs::Found<GameStateEntity> GetEntityWithId(GameStateContext& context, int value) {
  return context.EntityWithId(value);
}
