#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "run/waves/Waves.h"

struct ChapterWaveData;
struct WaveEnemies;

// Starts a wave. Most of its enemies exist already: they were created together with the wave before it, to come as soon
// as there is room. Only bosses and hordes are created now.
class WaveSpawnSystem final : public ecs::ReactiveSystem<GameStateEntity> {
 public:
  explicit WaveSpawnSystem(Contexts& contexts);
  bool Filter(GameStateEntity& entity) const override { return entity.hasWave() && !state.hasTutorial(); }
  void React(const std::vector<GameStateEntity*>& waves) override;

 private:
  void SpawnWave(int wave, GameStateEntity* waveEntity);  // without an entity it only creates the enemies, for later
  void SetRole(GameStateEntity& wave, const ChapterWaveData& data) const;
  void SetView(int wave) const;
  void Announce(int wave) const;
  void StartHorde(GameStateEntity& wave, const WaveEnemies& enemies) const;
  void CallBackCompany(const ChapterWaveData& data) const;

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> pooled;
};
