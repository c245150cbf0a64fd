#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Enemies that attack from afar. They stand still while the hero is near enough, and finish an attack that has begun.

// RANGE1 shoots a single shot.
class RangedEnemyProjectileSystem final : public ecs::System {
 public:
  explicit RangedEnemyProjectileSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameStateContext& state;
  ecs::GroupOf<GameEntity> shooters;
};

// RANGE2 shoots four fans, one after the other.
class Range2System final : public ecs::System {
 public:
  explicit Range2System(Contexts& contexts);
  void Execute() override;

 private:
  ecs::GroupOf<GameEntity> shooters;
};

// RANGE3 shoots a beam that grows to where the hero was.
class Range3System final : public ecs::System {
 public:
  explicit Range3System(Contexts& contexts);
  void Execute() override;

 private:
  void Begin(GameEntity& enemy);
  static void Aim(GameEntity& enemy, GameEntity& laser);
  static void Grow(GameEntity& enemy, GameEntity& laser);

  GameContext& game;
  ecs::GroupOf<GameEntity> shooters;
};

// RANGE4 calls three other enemies.
class Range4System final : public ecs::System {
 public:
  explicit Range4System(Contexts& contexts);
  void Execute() override;

 private:
  ecs::GroupOf<GameEntity> callers;
};
