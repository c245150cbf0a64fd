#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "engine/core/Ref.h"

namespace engine {
class SceneObject;
}

// What entities look like. Each has a view, an empty object at its place, and below that its visual, which comes from a
// pool: turned, sized and moved by itself.

// Gives each entity that names a look its view.
class AddViewSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit AddViewSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override;
  void React(const std::vector<GameEntity*>& entities) override;

 private:
  engine::Ref<engine::SceneObject> views;  // all of them
};

// The view is where its entity is, and the visual looks where that goes.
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

void ShowUsedPlace(GameEntity& place);  // where somebody has been: a shrine turns grey, an altar stays called
