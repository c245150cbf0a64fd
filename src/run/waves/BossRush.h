#pragma once
#include <optional>

#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "player/config/RemoteFeatures.h"
#include "run/waves/Difficulty.h"

struct StageData;

// The daily boss rush: one boss, in a round cage that closes in. The waves of its stage only give the boss company.
namespace BossRush {

void Begin(int difficulty);  // begins such a run from the menu: 0 is normal, 1 extreme
float GetProgress();         // how much of the boss's health is gone: 1 when it is dead

}  // namespace BossRush

// The first wave is the boss. Each later wave lets in the enemies that were created along with the wave before it.
class BossRushWaveSpawnSystem final : public ecs::ReactiveSystem<GameStateEntity> {
 public:
  explicit BossRushWaveSpawnSystem(Contexts& contexts);
  bool Filter(GameStateEntity& entity) const override { return entity.hasWave() && !state.hasTutorial(); }
  void React(const std::vector<GameStateEntity*>& waves) override;

 private:
  void SpawnWave(int wave, GameStateEntity* waveEntity) const;  // without an entity: only creates the enemies
  void SendBoss(GameStateEntity& wave) const;
  void RaiseUlti() const;
  void CountDown(bool isFirst) const;

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> pooled;
  const BossRushDataSetting setting;
  const EntityUtils::XpRates rates;
};

// New enemies appear beside the boss. Some carry a pickup that the hero needs.
class BossRushEnemySpawnSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit BossRushEnemySpawnSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return entity.hasEnemyData() && !entity.isDelayed() && !entity.inSpawnPool();
  }
  void React(const std::vector<GameEntity*>& enemies) override;

 private:
  void Place(GameEntity& enemy, engine::Vec3 boss) const;
  void MarkDropper(GameEntity& enemy) const;

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> bosses, weapons;
};

// New enemies come every few seconds until the boss is dead: then the run is won.
class BossRushUpdateWaveSystem final : public ecs::System {
 public:
  explicit BossRushUpdateWaveSystem(Contexts& contexts);
  void Execute() override;

 private:
  bool IsOver() const;
  int NextWave() const;

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> enemies, bosses;
};

class BossRushCageSystem final : public ecs::System {
 public:
  explicit BossRushCageSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameContext& game;
  GameStateContext& state;
  const BossRushDataSetting setting;
};
