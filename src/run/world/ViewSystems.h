#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "engine/core/Ref.h"

namespace engine {
class SceneObject;
}

// What entities look like. Each has a view, an empty object at its place. Below that is its visual, which comes from a
// pool and may be turned, sized and moved by itself.

// Gives a view to each entity that names a look.
class AddViewSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit AddViewSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override;
  void React(const std::vector<GameEntity*>& entities) override;

 private:
  engine::Ref<engine::SceneObject> views;  // the parent of all views
};

// Moves each view to its entity, and turns the visual to where the entity moves.
class RenderSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit RenderSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return entity.hasPosition() && entity.hasView() && !entity.isViewBlocked();
  }
  void React(const std::vector<GameEntity*>& entities) override;

 private:
  static void Show(GameEntity* entity);
};

void ShowUsedPlace(GameEntity& place);  // the hero has been there: a shrine turns grey, an altar keeps its full sign
