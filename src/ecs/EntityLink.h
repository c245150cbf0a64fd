#pragma once
#include "ecs/Context.h"
#include "ecs/Error.h"
#include "engine/core/SceneObject.h"

namespace ecs {

// Ties a scene object to its entity and holds the entity meanwhile: a physics contact finds it by this.
class EntityLink final : public engine::Component {
 public:
  static void Link(engine::SceneObject& object, Entity& entity);  // throws when it is linked already
  static void Unlink(engine::SceneObject& object);
  static Entity* Of(const engine::SceneObject& object);  // null when it is not linked

  void OnDestroy() override;
  void OnRenew() override { Drop(); }  // a reused object gets a new entity
  ~EntityLink() override;

 private:
  void Drop();
  Entity* entity = nullptr;
};

// Null when the object has no entity of this context.
template <class E>
Found<E> LinkedEntity(const engine::SceneObject& object) {
  Entity* entity = EntityLink::Of(object);
  return entity && entity->GetContext().EntityType() == typeid(E) ? static_cast<E*>(entity) : nullptr;
}

}  // namespace ecs
