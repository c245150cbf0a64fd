#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// A shrine that the hero touches gives him its blessing for the rest of the run.
class BlessingHitSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit BlessingHitSystem(Contexts& contexts);
  bool Filter(GameEntity& zone) const override {
    return zone.hasBlessingType() && zone.hasLinkedEntity() && zone.gettingDestroyed();
  }
  void React(const std::vector<GameEntity*>& zones) override;

 private:
  const char* Bless(GameEntity& hero, const GameEntity& zone) const;  // returns the blessing's label; null: no label

  GameContext& game;
  GameStateContext& state;
};
