#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Four guardians stand around a chest. They chase the hero when he comes near, and go back to their posts when he has
// run far away or fights a boss.

class GuardianSpawnSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit GuardianSpawnSystem(Contexts& contexts);
  bool Filter(GameEntity& spawner) const override;
  void React(const std::vector<GameEntity*>& spawners) override;

 private:
  GameContext& game;
  GameStateContext& state;
};

class GuardianDirectionSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit GuardianDirectionSystem(Contexts& contexts);
  bool Filter(GameEntity& guardian) const override { return guardian.hasPosition() && guardian.hasRigidbody(); }
  void React(const std::vector<GameEntity*>& guardians) override;

 private:
  void Steer(GameEntity& guardian, GameEntity& spawner, const GameEntity& hero) const;
  GameContext& game;
};

// Guardians become as strong as the wave in which the hero first disturbs them.
class GuardianUpdateSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit GuardianUpdateSystem(Contexts& contexts);
  bool Filter(GameEntity& spawner) const override { return spawner.isActive(); }
  void React(const std::vector<GameEntity*>& spawners) override;

 private:
  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> guardians;
};

// Frees the chest when the last guardian has died.
class GuardianCounterSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit GuardianCounterSystem(Contexts& contexts);
  bool Filter(GameEntity& guardian) const override { return guardian.gettingDestroyed(); }
  void React(const std::vector<GameEntity*>& guardians) override;

 private:
  void FreeChest(const GameEntity& spawner) const;
  GameContext& game;
};
