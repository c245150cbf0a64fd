#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// The run is left: whatever stands in the scene goes at once, into the pools where it came from there.
class TearDownSystem final : public ecs::System {
 public:
  explicit TearDownSystem(Contexts& contexts);
  void TearDown() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> shown;
};
