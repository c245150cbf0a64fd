#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// At most three new enemies come to life in each frame: a wave of 40 takes 14 frames. On some stages all of them come
// from two sides.
class DelayedSpawnSystem final : public ecs::System {
 public:
  explicit DelayedSpawnSystem(Contexts& contexts);
  void Execute() override;

 private:
  void LetIn(GameEntity& enemy) const;

  Contexts& contexts;
  ecs::GroupOf<GameEntity> waiting;
};

// A horde streams in for as long as its wave lasts, but with no more enemies at once than its way to come allows.
class SpawnHordeSystem final : public ecs::System {
 public:
  explicit SpawnHordeSystem(Contexts& contexts);
  void Execute() override;

 private:
  void Send(GameStateEntity& wave, int number) const;

  Contexts& contexts;
  ecs::GroupOf<GameStateEntity> hordes;
  ecs::GroupOf<GameEntity> ofHorde;  // others, who shoot from afar, don't keep it away
};

// Enemies that came in a row walk straight on, whatever the hero does, and turn to him once they have passed him.
class RowSystem final : public ecs::System {
 public:
  explicit RowSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> marching;
};

// The weak enemies that come with a boss wait, and appear in the cage a few at a time: so the hero always has some to
// mow down, but never so many that they hide the boss's shots. Those left when the boss dies never come.
class BossCompanySystem final : public ecs::System {
 public:
  explicit BossCompanySystem(Contexts& contexts);
  void Execute() override;

 private:
  Contexts& contexts;
  ecs::GroupOf<GameEntity> waiting;
};

// A wave is over when its time is up or no enemy is left, a boss's wave when the boss is dead. The last wave ends the
// run.
class UpdateWaveSystem final : public ecs::System {
 public:
  explicit UpdateWaveSystem(Contexts& contexts);
  void Execute() override;

 private:
  bool IsOver() const;
  bool IsBossToCome() const;

  GameStateContext& state;
  ecs::GroupOf<GameEntity> enemies, bosses, waiting;
};

// As the crowd thins out, enemies of the next wave come in. When all of them have, the next wave begins early.
class ReplaceEnemySystem final : public ecs::System {
 public:
  explicit ReplaceEnemySystem(Contexts& contexts);
  void Execute() override;

 private:
  bool IsAllowed() const;

  GameStateContext& state;
  ecs::GroupOf<GameEntity> enemies, pooled;
};
