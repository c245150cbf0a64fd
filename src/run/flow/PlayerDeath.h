#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// The hero falls: whatever he does ends.
class OnPlayerDeathSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit OnPlayerDeathSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.isPlayer() && entity.isDead(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  void Fall(GameEntity& hero);
  void EndSpells();

  Contexts& contexts;
  ecs::GroupOf<GameEntity> channelled;  // what goes on as long as he casts it
  ecs::GroupOf<GameEntity> skills;
};

// Some seconds later he gets up again, is offered a revive, or has lost; unless he has felled the last boss.
class PlayerDeathSystem final : public ecs::System {
 public:
  explicit PlayerDeathSystem(Contexts& contexts);
  void Execute() override;

 private:
  void Decide(GameEntity& hero);

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> fallen;
};
