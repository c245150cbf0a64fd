#include "ecs/EntityLink.h"

#include <utility>

namespace ecs {

void EntityLink::Link(engine::SceneObject& object, Entity& entity) {
  auto* link = object.Get<EntityLink>();
  if (!link) link = object.Add<EntityLink>();
  if (link->entity) throw Error("'" + object.Name() + "' is linked to an entity already", "Unlink it first.");
  link->entity = &entity;
  entity.Retain();
}

void EntityLink::Unlink(engine::SceneObject& object) {
  auto* link = object.Get<EntityLink>();
  if (!link || !link->entity) throw Error("'" + object.Name() + "' is not linked to an entity");
  link->Drop();
}

Entity* EntityLink::Of(const engine::SceneObject& object) {
  const auto* link = object.Get<EntityLink>();
  return link ? link->entity : nullptr;
}

void EntityLink::OnDestroy() { Drop(); }
EntityLink::~EntityLink() { Drop(); }

void EntityLink::Drop() {
  if (Entity* linked = std::exchange(entity, nullptr)) linked->Release();
}

}  // namespace ecs
