#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Enemies that don't simply walk to the hero.

// RUNNER2 swings to and fro around the way on which it saw the hero when it came. One that never leaves turns as soon
// as he has lost sight of it, and runs past him again: nobody catches whom he never sees.
class Runner2System final : public ecs::System {
 public:
  explicit Runner2System(Contexts& contexts);
  void Execute() override;

 private:
  void BeginLeg(GameEntity& runner) const;

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> runners, turning;
};

// MELEE5 becomes five times as fast, once.
class Melee5System final : public ecs::System {
 public:
  explicit Melee5System(Contexts& contexts);
  void Execute() override;

 private:
  ecs::GroupOf<GameEntity> hurrying;
};

// In the aura of a MELEE2 an enemy is as fast as that one, if that is faster.
class EnemyBuffedSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit EnemyBuffedSystem(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override;
  void React(const std::vector<GameEntity*>& enemies) override;

 private:
  GameContext& game;
};

class EnemyBuffRemovedSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit EnemyBuffRemovedSystem(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override;
  void React(const std::vector<GameEntity*>& enemies) override;
};
