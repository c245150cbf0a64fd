#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// An entity that comes with health alone gets as much as its most.
class AddMaxHealthSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit AddMaxHealthSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasHealth() && !entity.hasMaxHealth(); }
  void React(const std::vector<GameEntity*>& entities) override;
};

// The hero gets what has healed him in this frame. What he has no room for is lost.
class HealSystem final : public ecs::System {
 public:
  explicit HealSystem(Contexts& contexts);
  void Execute() override;

 private:
  void Heal(GameEntity& entity) const;

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> healed;
};

// With their perks, each ten kills and each twenty units that he walks heal him a hundredth.
class StepHealSystem final : public ecs::System {
 public:
  explicit StepHealSystem(Contexts& contexts) : game(contexts.game) {}
  void Execute() override;

 private:
  GameContext& game;
};

// A rule of some runs: who touches something is dead, unless nothing can hurt him just then.
void StrikeDown(GameEntity& hero, const char* reason);

// Not in some runs, nor once he was struck down: HealthSystem lets him fall later in the same pass.
bool MayHeal(GameContext& game, const GameEntity& hero);

// Lets the hero fall and enemies die when their health has come to an end.
class HealthSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit HealthSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasHealth() && entity.health().value <= 0; }
  void React(const std::vector<GameEntity*>& dead) override;

 private:
  void End(GameEntity& hero);
  void CountKill(const GameEntity& enemy);

  GameContext& game;
  GameStateContext& state;
};
