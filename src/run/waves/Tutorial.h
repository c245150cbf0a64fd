#pragma once
#include <string>

#include "ecs/Contexts.h"
#include "ecs/System.h"

// A new player's first run begins with two waves of its own and four steps: the hero walks, fights and gathers gems.
// Then it goes on like any other run.

namespace Tutorial {

bool AwaitsFirstSteps(GameStateContext& state);  // the player hasn't walked yet

}  // namespace Tutorial

class TutorialWaveSpawnSystem final : public ecs::ReactiveSystem<GameStateEntity> {
 public:
  explicit TutorialWaveSpawnSystem(Contexts& contexts);
  bool Filter(GameStateEntity& entity) const override { return entity.hasWave() && state.hasTutorial(); }
  void React(const std::vector<GameStateEntity*>& waves) override;

 private:
  GameContext& game;
  GameStateContext& state;
};

class TutorialUpdateWaveSystem final : public ecs::System {
 public:
  explicit TutorialUpdateWaveSystem(Contexts& contexts);
  void Execute() override;

 private:
  bool IsStepDone(float seconds) const;  // `seconds`: how long the step has lasted
  void GoOn(float seconds);
  void BeginWalk();
  void BeginFight();
  void BeginGathering(bool isTooSlow);
  void End();
  void NextWave(GameStateEntity& stateEntity) const;

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> enemies, gems;
};
