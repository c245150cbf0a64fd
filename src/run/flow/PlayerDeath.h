#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Ends what the hero does when he falls.
class OnPlayerDeathSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit OnPlayerDeathSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.isPlayer() && entity.isDead(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  void Fall(GameEntity& hero);
  void EndSpells();

  Contexts& contexts;
  ecs::GroupOf<GameEntity> channelled;  // spells that last only while the hero casts them
  ecs::GroupOf<GameEntity> skills;
};

// Some seconds after his fall the hero gets up, is offered a revive, or has lost; unless the last boss is dead, too.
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
