#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Removes everything from the scene when the run is left: objects from a pool return to it at once.
class TearDownSystem final : public ecs::System {
 public:
  explicit TearDownSystem(Contexts& contexts);
  void TearDown() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> shown;
};
