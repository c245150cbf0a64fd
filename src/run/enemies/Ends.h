#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Enemies that do something when they end, whatever has ended them.

// MELEE1: its remains rise again after a while, unless the hero breaks them. Only the remains bring experience.
class Melee1System final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit Melee1System(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override;
  void React(const std::vector<GameEntity*>& enemies) override;

 private:
  GameStateContext& state;
};

class Melee1MinionSystem final : public ecs::System {
 public:
  explicit Melee1MinionSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameStateContext& state;
  ecs::GroupOf<GameEntity> remains;
};

// ONDEATH1 leaves a bomb.
class OnDeath1DestroyedSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit OnDeath1DestroyedSystem(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override { return enemy.gettingDestroyed(); }
  void React(const std::vector<GameEntity*>& enemies) override;
};

class OnDeath1System final : public ecs::System {
 public:
  explicit OnDeath1System(Contexts& contexts);
  void Execute() override;

 private:
  ecs::GroupOf<GameEntity> bombs;
};

// ONDEATH2 leaves a puddle of poison.
class OnDeath2System final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit OnDeath2System(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override { return enemy.gettingDestroyed(); }
  void React(const std::vector<GameEntity*>& enemies) override;

 private:
  GameStateContext& state;
};

// ONDEATH3 leaves three small enemies.
class OnDeath3System final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit OnDeath3System(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override;
  void React(const std::vector<GameEntity*>& enemies) override;
};
