#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "engine/core/Ref.h"

namespace engine {
class SceneObject;
}

// Gives each entity that names a template in `PhysicsPrefab` its body in the physics world.
class AddPhysicsObjectSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit AddPhysicsObjectSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return entity.hasPhysicsPrefab() && !entity.hasPhysicsGO() && entity.hasPosition();
  }
  void React(const std::vector<GameEntity*>& entities) override;

 private:
  void Add(GameEntity& entity) const;
  void AddBody(GameEntity& entity, engine::SceneObject& object) const;
  void AddCollider(GameEntity& entity, engine::SceneObject& object) const;

  GameContext& game;
  engine::Ref<engine::SceneObject> objects;  // the parent of all bodies
};
