#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Pickups, gems and chests fly to the hero: a touch or a magnet makes them `Pulled`, and once they have reached him
// they are `Destroyed`, which is when he gets what they hold.
class PullStartSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit PullStartSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return entity.gettingPulled() && entity.hasPhysicsGO() && entity.hasPosition() && entity.hasView();
  }
  void React(const std::vector<GameEntity*>& pickups) override;

 private:
  GameContext& game;
};

class PullEndSystem final : public ecs::System {
 public:
  explicit PullEndSystem(Contexts& contexts);
  void Execute() override;

 private:
  ecs::GroupOf<GameEntity> pulled;
};
