#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// No more than three new enemies come to life in a frame: a wave of 40 takes 14. On some stages all come from two
// sides.
class DelayedSpawnSystem final : public ecs::System {
 public:
  explicit DelayedSpawnSystem(Contexts& contexts);
  void Execute() override;

 private:
  void LetIn(GameEntity& enemy) const;

  Contexts& contexts;
  ecs::GroupOf<GameEntity> waiting;
};

// A horde streams in for as long as its wave lasts, but never are there more than its way to come allows.
class SpawnHordeSystem final : public ecs::System {
 public:
  explicit SpawnHordeSystem(Contexts& contexts);
  void Execute() override;

 private:
  void Send(GameStateEntity& wave, int number) const;

  Contexts& contexts;
  ecs::GroupOf<GameStateEntity> hordes;
  ecs::GroupOf<GameEntity> alive;
};

// Who came in a row walks straight on, whatever the hero does, and turns to him once it has passed.
class RowSystem final : public ecs::System {
 public:
  explicit RowSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> marching;
};

// The weak ones that come with a boss wait, and appear in his cage a few at a time: so there are always some to mow,
// but never so many that one overlooks what he throws. Whom he doesn't live to see comes with the next wave.
class BossCompanySystem final : public ecs::System {
 public:
  explicit BossCompanySystem(Contexts& contexts);
  void Execute() override;

 private:
  Contexts& contexts;
  ecs::GroupOf<GameEntity> waiting;
};

// A wave is over when its time is up or nobody is left, a boss's wave when the boss has fallen. The last one ends the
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

// As the crowd thins out, those of the next wave come in. When all have, that wave begins before its time.
class ReplaceEnemySystem final : public ecs::System {
 public:
  explicit ReplaceEnemySystem(Contexts& contexts);
  void Execute() override;

 private:
  bool IsAllowed() const;

  GameStateContext& state;
  ecs::GroupOf<GameEntity> enemies, pooled;
};
