#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Enemies that don't simply walk to the hero.

// RUNNER2 zigzags along the way on which it first saw the hero. One that never leaves (`FixedTeleport`) aims at him
// anew once he is out of its sight, and runs past him again: he couldn't catch an enemy that he never sees.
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

// MELEE5 speeds up once, to five times its speed.
class Melee5System final : public ecs::System {
 public:
  explicit Melee5System(Contexts& contexts);
  void Execute() override;

 private:
  ecs::GroupOf<GameEntity> hurrying;
};

// In the aura of a MELEE2 other enemies become as fast as it is, if they were slower.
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
