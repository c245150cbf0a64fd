#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "run/state/PowerupKind.h"

// In the boss rush some enemies carry a pickup that the hero needs (waves/BossRush), and drop it as they die.
class CarriedDropSystem : public ecs::ReactiveSystem<GameEntity> {
 public:
  bool Filter(GameEntity& enemy) const final {
    return (enemy.*isCarrier)() && enemy.gettingDestroyed() && enemy.hasPosition();
  }
  void React(const std::vector<GameEntity*>& enemies) final;

 protected:
  using Flag = bool (GameEntity::*)() const;
  CarriedDropSystem(Contexts& contexts, ecs::MatcherOf<GameEntity> carriers, Flag isCarrier, PowerupKind kind);

 private:
  GameContext& game;
  Flag isCarrier;
  PowerupKind kind;
};

class DropHealthSystem final : public CarriedDropSystem {
 public:
  explicit DropHealthSystem(Contexts& contexts)
      : CarriedDropSystem(contexts, GameMatcher::HealthDropper, &GameEntity::isHealthDropper, PowerupKind::Health) {}
};

// The pickup that raises the hero's weapon by a level.
class DropMainSkillSystem final : public CarriedDropSystem {
 public:
  explicit DropMainSkillSystem(Contexts& contexts)
      : CarriedDropSystem(contexts, GameMatcher::MainSkillDropper, &GameEntity::isMainSkillDropper,
                          PowerupKind::MainSkill) {}
};
