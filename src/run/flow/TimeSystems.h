#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// The run's clock, which most rules use. It stands still in a pause.
class TimeSystem final : public ecs::System {
 public:
  explicit TimeSystem(Contexts& contexts) : state(contexts.gameState) {}
  void Execute() override;

 private:
  GameStateContext& state;
};

// Gives an entity its look and body when the time of its `DelayedPrefab` has come.
class DelayedPrefabSystem final : public ecs::System {
 public:
  explicit DelayedPrefabSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameStateContext& state;
  ecs::GroupOf<GameEntity> waiting;
};

// Calls each `DelayedAction` that is due, in each frame until it returns true: it may wait for a target. An action that
// replaces itself by another one must return false.
class DelayedActionSystem final : public ecs::System {
 public:
  explicit DelayedActionSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameStateContext& state;
  ecs::GroupOf<GameEntity> waiting;
};

// Ends entities whose time is up.
class TimedSystem final : public ecs::System {
 public:
  explicit TimedSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameStateContext& state;
  ecs::GroupOf<GameEntity> timed;
};
