#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "engine/core/Component.h"
#include "engine/ui/Image.h"

// The bar above an elite or a boss that shows its health. It is given back when that is used up.
class EnemyHealthBar final : public engine::Component, public IGameHealthListener {
 public:
  engine::Ref<engine::Image> fillImage;
  engine::Ref<engine::SceneObject> visual;

  void Initialize(GameEntity& enemy);
  void OnHealth(GameEntity& enemy, double value) override;

  RECORD(EnemyHealthBar, fillImage, visual)
};

// Elites and bosses show their health above them, unless the screen does.
class AddHealthBarSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit AddHealthBarSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override;
  void React(const std::vector<GameEntity*>& entities) override;
};
