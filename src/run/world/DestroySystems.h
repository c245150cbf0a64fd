#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Ends what lasts as long as the boss: its skills, and the cage around it. Written in run/bosses/BossKills.
void EndBossFight(GameEntity& boss);

// Ends all entities that are flagged as Destroyed, at the frame's end: no other system ends one itself. The entity's
// view lives on until its exit has been shown.
class DestroyDestroyedSystem final : public ecs::System {
 public:
  explicit DestroyDestroyedSystem(Contexts& contexts);
  void Cleanup() override;

 private:
  void End(GameEntity& entity);
  void Leave(GameEntity& entity);
  void EndLinked(const GameEntity& entity);

  GameContext& game;
  ecs::GroupOf<GameEntity> destroyed;
  ecs::GroupOf<GameStateEntity> destroyedState;
};

// Shows that the hero has dodged.
class DestroyDodgedSystem final : public ecs::System {
 public:
  explicit DestroyDodgedSystem(Contexts& contexts);
  void Cleanup() override;

 private:
  GameStateContext& state;
  ecs::GroupOf<GameEntity> dodged;
  float nextWord = 0;  // when the next dodge may be shown
};

// Lets a word or number rise above the hero.
class DestroyProcSystem final : public ecs::System {
 public:
  explicit DestroyProcSystem(Contexts& contexts);
  void Cleanup() override;

 private:
  float NextRow();

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameStateEntity> procs;
  float lastWord = 0;  // when the last word was shown
  int row = 0;
};
