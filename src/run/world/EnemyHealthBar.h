#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "engine/core/Component.h"
#include "engine/ui/Image.h"

// The health bar above an elite or a boss. It returns to its pool when the enemy has no health left.
class EnemyHealthBar final : public engine::Component, public IGameHealthListener {
 public:
  engine::Ref<engine::Image> fillImage;
  engine::Ref<engine::SceneObject> visual;

  void Initialize(GameEntity& enemy);
  void OnHealth(GameEntity& enemy, double value) override;

  RECORD(EnemyHealthBar, fillImage, visual)
};

// Puts a health bar above elites and bosses, unless the screen shows it.
class AddHealthBarSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit AddHealthBarSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override;
  void React(const std::vector<GameEntity*>& entities) override;
};
