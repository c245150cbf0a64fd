#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Enemies that attack from afar. They stand while the hero is near enough, and end what they have begun.

// RANGE1: one shot.
class RangedEnemyProjectileSystem final : public ecs::System {
 public:
  explicit RangedEnemyProjectileSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameStateContext& state;
  ecs::GroupOf<GameEntity> shooters;
};

// RANGE2: four fans of shots.
class Range2System final : public ecs::System {
 public:
  explicit Range2System(Contexts& contexts);
  void Execute() override;

 private:
  ecs::GroupOf<GameEntity> shooters;
};

// RANGE3: a beam that grows to where the hero was.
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

// RANGE4: calls three others.
class Range4System final : public ecs::System {
 public:
  explicit Range4System(Contexts& contexts);
  void Execute() override;

 private:
  ecs::GroupOf<GameEntity> callers;
};
