#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// While the hero counters spells, enemy shots that come near him are thrown back with the strength of his ultimate.
class CounterspellSystem final : public ecs::System {
 public:
  explicit CounterspellSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> shots;
};
