#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Ends all entities that were flagged as Destroyed, at the frame's end: no system destroys one itself. What
// it looked like lives on until its exit has been seen.
class DestroyDestroyedSystem final : public ecs::System {
 public:
  explicit DestroyDestroyedSystem(Contexts& contexts);
  void Cleanup() override;

 private:
  void End(GameEntity& entity);
  void Leave(GameEntity& entity);
  void EndSkills(GameEntity& boss);
  void EndLinked(const GameEntity& entity);

  GameContext& game;
  ecs::GroupOf<GameEntity> destroyed;
  ecs::GroupOf<GameStateEntity> destroyedState;
};

// The hero has dodged.
class DestroyDodgedSystem final : public ecs::System {
 public:
  explicit DestroyDodgedSystem(Contexts& contexts);
  void Cleanup() override;

 private:
  Contexts& contexts;
  ecs::GroupOf<GameEntity> dodged, skills;
  float nextWord = 0;  // when a dodge is told again
};

// A word or number rises above the hero.
class DestroyProcSystem final : public ecs::System {
 public:
  explicit DestroyProcSystem(Contexts& contexts);
  void Cleanup() override;

 private:
  float NextRow();

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameStateEntity> procs;
  float lastWord = 0;  // when it was said
  int row = 0;
};
