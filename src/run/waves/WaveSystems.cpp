#include "run/waves/WaveSystems.h"

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Random.h"
#include "player/config/StageData.h"
#include "run/state/EnemyData.h"
#include "run/state/RunKind.h"
#include "run/waves/BossCage.h"
#include "run/waves/Hordes.h"
#include "run/waves/WaveEnemies.h"
#include "run/waves/Waves.h"

using engine::Random;
using M = GameMatcher;

namespace {

constexpr int kAtOnce = 3;
constexpr int kPack = 4;      // enemies of a boss's company that come together
constexpr float kSpread = 2;  // units around the place where the pack appears
constexpr float kPassed = 3;  // units behind the hero

// Between two bursts of a horde there may be no enemy left: the wave isn't over yet.
bool IsBurstToCome(GameStateContext& state, const ChapterWaveData& wave) {
  return wave.isHorde && wave.hordeData.burst > 0 && state.waveEntity()->count().value > 0;
}

}  // namespace

// ---- Who comes

DelayedSpawnSystem::DelayedSpawnSystem(Contexts& contexts)
    : contexts(contexts),
      waiting(contexts.game.GetGroup(M::AllOf({M::EnemyData, M::Delayed}).NoneOf({M::SpawnPool}))) {}

void DelayedSpawnSystem::Execute() {
  for (int i = 0; i < kAtOnce && waiting.Count() > 0; i++) LetIn(*waiting.At(0));
}

void DelayedSpawnSystem::LetIn(GameEntity& enemy) const {
  const ChapterWaveData& wave = Waves::Current(contexts.gameState);
  const bool hasPlace = enemy.hasInitialPosition() || enemy.hasLoadPosition();
  const bool isCaged = wave.isBoss || RunKind::Current().IsBossRush();  // who comes then appears beside the boss
  if (!hasPlace && !wave.isHorde && !isCaged) Hordes::Place(contexts, enemy, 0);
  enemy.isDelayed(false);
}

SpawnHordeSystem::SpawnHordeSystem(Contexts& contexts)
    : contexts(contexts),
      hordes(contexts.gameState.GetGroup(
          GameStateMatcher::AllOf({GameStateMatcher::Wave, GameStateMatcher::Horde, GameStateMatcher::EnemyData}))),
      ofHorde(contexts.game.GetGroup(M::AllOf({M::Enemy, M::Horde}).NoneOf({M::Destroyed}))) {}

void SpawnHordeSystem::Execute() {
  for (GameStateEntity* wave : hordes.All()) {
    const int most = Waves::Current(contexts.gameState).hordeData.most;
    for (int i = 0; i < kAtOnce && ofHorde.Count() < most && wave->count().value >= 1; i++) {
      const int number = orvell::OrvellFramework::Settings().hordeSize - wave->count().value;
      if (!Hordes::MayCome(contexts, number)) break;
      Send(*wave, number);
      wave->ReplaceCount(wave->count().value - 1);
    }
  }
}

void SpawnHordeSystem::Send(GameStateEntity& wave, int number) const {
  const ChapterWaveData& data = Waves::Current(contexts.gameState);
  const int kind = Hordes::ChooseKind(data, wave.count().value);
  // The wave's multipliers are adjusted to the first kind of the horde. Other kinds need the usual ones.
  const double health = kind > 0 ? static_cast<double>(data.crowdHealth) : 1,
               damage = kind > 0 ? static_cast<double>(data.crowdDamage / data.hordeData.othersDamage) : 1;
  GameEntity& enemy = *contexts.game.CreateEntity();
  enemy.isHorde(true);
  enemy.isSavable(true);
  enemy.AddHealthMultiplier(wave.healthMultiplier().value / health);
  enemy.AddDamageMultiplier(wave.damageMultiplier().value / damage);
  enemy.AddXpAmount(wave.xpAmount().value);
  enemy.AddEnemyChapterIndex(wave.enemyChapterIndex().value);
  Hordes::Place(contexts, enemy, number);
  enemy.AddEnemyData(kind > 0 ? WaveEnemies::KindOf(data.enemies[kind]) : wave.enemyData().value);
}

RowSystem::RowSystem(Contexts& contexts)
    : game(contexts.game),
      marching(game.GetGroup(
          M::AllOf({M::Enemy, M::Horde, M::IgnoreDirection, M::Direction, M::Position}).NoneOf({M::Casting}))) {}

void RowSystem::Execute() {
  if (marching.Count() == 0) return;
  const engine::Vec3 hero = game.playerEntity()->position().value;
  for (GameEntity* enemy : marching.Copy()) {
    if (glm::dot(enemy->position().value - hero, enemy->direction().value) > kPassed) enemy->isIgnoreDirection(false);
  }
}

BossCompanySystem::BossCompanySystem(Contexts& contexts)
    : contexts(contexts), waiting(contexts.game.GetGroup(M::AllOf({M::SpawnPool, M::Minion}))) {}

void BossCompanySystem::Execute() {
  GameStateContext& state = contexts.gameState;
  if (waiting.Count() == 0 || Waves::AreResting(state) || !contexts.game.isBossCage()) return;
  const CompanyData& company = Waves::Current(state).company;
  const float lasted = state.time().value - state.stateEntity()->lastActiveTime().value;
  const float left = static_cast<float>(company.count) * (1 - lasted / company.seconds);
  if (static_cast<float>(waiting.Count()) <= left) return;
  const engine::Vec3 place = BossCage::FindPlace(contexts.game);
  for (int i = 0; i < kPack && waiting.Count() > 0; i++) {
    const engine::Vec3 aside(Random::Range(-kSpread, kSpread), Random::Range(-kSpread, kSpread), 0);
    GameEntity& next = *waiting.At(0);
    next.ReplaceInitialPosition(place + aside);
    next.inSpawnPool(false);
  }
}

// ---- How waves follow each other

UpdateWaveSystem::UpdateWaveSystem(Contexts& contexts)
    : state(contexts.gameState),
      enemies(Waves::CountedEnemies(contexts.game)),
      bosses(Waves::CountedBosses(contexts.game)),
      waiting(contexts.game.GetGroup(M::AllOf({M::EnemyData, M::Delayed}))) {}

void UpdateWaveSystem::Execute() {
  if (Waves::AreResting(state) || Waves::IsBossJustDead(state) || !IsOver()) return;
  if (!Waves::IsLast(state)) {
    Waves::GoOn(state);
  } else if (!state.hasGameOver()) {
    state.SetGameOver(true, false);
  }
}

bool UpdateWaveSystem::IsOver() const {
  const ChapterWaveData& wave = Waves::Current(state);
  if (wave.isBoss) return bosses.Count() == 0 && !IsBossToCome();
  const float duration = wave.GetDuration(state.waveDuration().value);
  return (enemies.Count() == 0 && !IsBurstToCome(state, wave)) ||
         (duration > 0 && state.stateEntity()->lastActiveTime().value + duration < state.time().value);
}

bool UpdateWaveSystem::IsBossToCome() const {
  for (const GameEntity* enemy : waiting.All()) {
    if (enemy->enemyData().value->type == EnemyType::BOSS) return true;
  }
  return false;
}

ReplaceEnemySystem::ReplaceEnemySystem(Contexts& contexts)
    : state(contexts.gameState),
      enemies(Waves::CountedEnemies(contexts.game)),
      pooled(contexts.game.GetGroup(M::SpawnPool)) {}

// The first waves leave the player time. In the frame in which a wave begins, its own role isn't known yet.
bool ReplaceEnemySystem::IsAllowed() const {
  if (Waves::AreResting(state) || Waves::HasJustChanged(state)) return false;
  const GameStateEntity& wave = *state.waveEntity();
  const int first = state.stateEntity()->level().value == 0 ? 4 : 2;
  return !wave.isHorde() && !wave.isBoss() && !wave.isPreSpecial() && wave.wave().value >= first;
}

void ReplaceEnemySystem::Execute() {
  if (!IsAllowed() || enemies.Count() >= state.waveEntity()->count().value) return;
  if (pooled.Count() > 0) {
    pooled.At(0)->inSpawnPool(false);
  } else if (!Waves::IsLast(state)) {
    Waves::GoOn(state);
  }
}
