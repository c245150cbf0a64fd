#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "engine/core/Math.h"

// Whoever wants an enemy creates an entity with its kind (`EnemyData`), `DamageMultiplier` and `HealthMultiplier`. In a
// later pass this system places it in the world, unless it is still `Delayed` or in the pool of the next wave.
class EnemySpawnSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit EnemySpawnSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return entity.hasEnemyData() && !entity.isDelayed() && !entity.inSpawnPool();
  }
  void React(const std::vector<GameEntity*>& entities) override;

 private:
  engine::Vec3 ChoosePlace(const GameEntity& enemy) const;
  float SpeedOf(const GameEntity& enemy) const;

  GameContext& game;
  GameStateContext& state;
};

// A new enemy grows out of the ground.
class SpawnEnemyScaling final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit SpawnEnemyScaling(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.isSpawnScaling() && entity.hasVisual(); }
  void React(const std::vector<GameEntity*>& entities) override;
};
