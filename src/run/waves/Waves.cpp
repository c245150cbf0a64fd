#include "run/waves/Waves.h"

#include <algorithm>

#include "player/config/StageData.h"
#include "run/state/RunKind.h"

using M = GameMatcher;

namespace {

constexpr float kAfterBoss = 4;  // seconds without a new wave

int LastUsual(GameStateContext& state) {
  int wave = state.wave().value;
  while (wave > 0 && (Waves::Get(state, wave).isHorde || Waves::Get(state, wave).isBoss)) wave--;
  return wave;
}

}  // namespace

bool Waves::AreResting(GameStateContext& state) {
  return *areHeld || state.hasTutorial() || !state.hasWave() || state.stageData().value->stageWaveData.Count() == 0;
}

const ChapterWaveData& Waves::Get(GameStateContext& state, int wave) {
  const auto& waves = state.stageData().value->stageWaveData;
  return waves[std::min(wave, waves.Count() - 1)];
}

const ChapterWaveData& Waves::Current(GameStateContext& state) { return Get(state, state.wave().value); }

bool Waves::IsLast(GameStateContext& state) {
  return state.wave().value >= state.stageData().value->stageWaveData.Count() - 1;
}

EntityUtils::WaveMultipliers Waves::StrengthOfCrowd(GameContext& game, GameStateContext& state) {
  const int wave = LastUsual(state);
  return EntityUtils::GetWaveMultipliers(game, *state.stageData().value, Get(state, wave),
                                         state.stateEntity()->level().value, wave);
}

double Waves::PartOfOne(const ChapterWaveData& wave) {
  return wave.isHorde ? 1 : std::min(1.0, static_cast<double>(wave.crowdDamage));
}

EntityUtils::WaveMultipliers Waves::StrengthOfOne(GameContext& game, GameStateContext& state) {
  EntityUtils::WaveMultipliers strength = StrengthOfCrowd(game, state);
  strength.damage *= PartOfOne(Get(state, LastUsual(state)));
  return strength;
}

void Waves::GoTo(GameStateContext& state, int wave) {
  state.waveEntity()->isNoSpawnWave(false);
  state.waveEntity()->isActive(false);
  state.ReplaceWave(wave);
  state.stateEntity()->ReplaceLastActiveTime(state.time().value);
}

void Waves::GoOn(GameStateContext& state) { GoTo(state, state.wave().value + 1); }

bool Waves::HasJustChanged(GameStateContext& state) {
  return state.stateEntity()->lastActiveTime().value == state.time().value;
}

bool Waves::IsBossJustDead(GameStateContext& state) {
  return state.time().value < state.bossKillTime().value + kAfterBoss;
}

bool Waves::IsWon(GameContext& game, GameStateContext& state) {
  if (AreResting(state) || !(IsLast(state) || RunKind::Current().IsBossRush())) return false;
  const bool hasFelledOne = state.bossKillTime().value >= state.stateEntity()->lastActiveTime().value;
  return hasFelledOne && CountedBosses(game).Count() == 0;
}

ecs::GroupOf<GameEntity> Waves::CountedEnemies(GameContext& game) {
  return game.GetGroup(M::Enemy.NoneOf({M::Guardian, M::BossEncounter, M::Destroyed, M::Swarm, M::SpawnPool}));
}

ecs::GroupOf<GameEntity> Waves::CountedBosses(GameContext& game) {
  return game.GetGroup(M::AllOf({M::Enemy, M::Boss}).NoneOf({M::BossEncounter, M::Destroyed}));
}
