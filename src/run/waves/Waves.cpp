#include "run/waves/Waves.h"

#include <algorithm>

#include "player/config/StageData.h"

using M = GameMatcher;

namespace {

constexpr float kAfterBoss = 4;  // seconds

}  // namespace

bool Waves::AreResting(GameStateContext& state) {
  return *areHeld || state.hasTutorial() || !state.hasWave() || state.stageData().value->stageWaveData.Count() == 0;
}

const ChapterWaveData& Waves::Current(GameStateContext& state) {
  const auto& waves = state.stageData().value->stageWaveData;
  return waves[std::min(state.wave().value, waves.Count() - 1)];
}

bool Waves::IsLast(GameStateContext& state) {
  return state.wave().value >= state.stageData().value->stageWaveData.Count() - 1;
}

void Waves::GoOn(GameStateContext& state) {
  GameStateEntity& wave = *state.waveEntity();
  wave.isNoSpawnWave(false);
  wave.ReplaceWave(wave.wave().value + 1);
  state.stateEntity()->ReplaceLastActiveTime(state.time().value);
}

bool Waves::HasJustChanged(GameStateContext& state) {
  return state.stateEntity()->lastActiveTime().value == state.time().value;
}

bool Waves::IsBossJustDead(GameStateContext& state) {
  return state.time().value < state.bossKillTime().value + kAfterBoss;
}

ecs::GroupOf<GameEntity> Waves::CountedEnemies(GameContext& game) {
  return game.GetGroup(M::Enemy.NoneOf({M::Guardian, M::BossEncounter, M::Destroyed, M::Swarm, M::SpawnPool}));
}

ecs::GroupOf<GameEntity> Waves::CountedBosses(GameContext& game) {
  return game.GetGroup(M::AllOf({M::Enemy, M::Boss}).NoneOf({M::BossEncounter, M::Destroyed}));
}
