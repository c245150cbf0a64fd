#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// An entity that gets health without a maximum has its maximum now.
class AddMaxHealthSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit AddMaxHealthSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasHealth() && !entity.hasMaxHealth(); }
  void React(const std::vector<GameEntity*>& entities) override;
};

// Heals the hero by the sum of what has healed him in this frame, up to his most health.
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

// With their perks, each hundred kills and each forty units of the way heal the hero by a hundredth.
class StepHealSystem final : public ecs::System {
 public:
  explicit StepHealSystem(Contexts& contexts) : game(contexts.game) {}
  void Execute() override;

 private:
  GameContext& game;
};

// Kills the hero at once, as some runs demand when he touches something, unless nothing can hurt him just then.
void StrikeDown(GameEntity& hero, const char* reason);

// False in runs without healing, and once the hero's health is at 0: HealthSystem lets him fall later in this pass.
bool MayHeal(GameContext& game, const GameEntity& hero);

// Lets the hero fall and enemies die when their health is at 0.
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
