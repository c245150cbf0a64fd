#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// The run's clock, which most rules go by. It stands still in a pause.
class TimeSystem final : public ecs::System {
 public:
  explicit TimeSystem(Contexts& contexts) : state(contexts.gameState) {}
  void Execute() override;

 private:
  GameStateContext& state;
};

// What comes into sight only later.
class DelayedPrefabSystem final : public ecs::System {
 public:
  explicit DelayedPrefabSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameStateContext& state;
  ecs::GroupOf<GameEntity> waiting;
};

// Calls that are due, in each frame until they return true: they may wait for a target. Who puts another action in
// place of its own returns false.
class DelayedActionSystem final : public ecs::System {
 public:
  explicit DelayedActionSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameStateContext& state;
  ecs::GroupOf<GameEntity> waiting;
};

// What lives for a while.
class TimedSystem final : public ecs::System {
 public:
  explicit TimedSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameStateContext& state;
  ecs::GroupOf<GameEntity> timed;
};
