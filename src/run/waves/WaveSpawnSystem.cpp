#include "run/waves/WaveSpawnSystem.h"

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/content/Assets.h"
#include "player/config/StageData.h"
#include "run/enemies/EnemyDataSO.h"
#include "run/screens/InGameUIManager.h"
#include "run/waves/WaveEnemies.h"

using M = GameMatcher;

namespace {

constexpr float kHordeDamage = 0.6f;

void Announce(const ChapterWaveData& data) {
  InGameUIManager* screen = *InGameUIManager::instance;
  if (!screen) return;
  using enum InGameUIManager::Alert;
  if (data.preHorde) return screen->ShowAlert(Horde);
  if (data.preElite) return screen->ShowAlert(Elite);
  if (data.preBoss) return screen->ShowAlert(Boss);
  screen->CloseAlert();
}

}  // namespace

WaveSpawnSystem::WaveSpawnSystem(Contexts& contexts)
    : ReactiveSystem(contexts.gameState.CreateCollector(GameStateMatcher::Wave)),
      game(contexts.game),
      state(contexts.gameState),
      pooled(game.GetGroup(M::SpawnPool)),
      kinds(game.GetGroup(M::EnemyData.NoneOf({M::BossEncounter}))) {}

void WaveSpawnSystem::React(const std::vector<GameStateEntity*>& waves) {
  GameStateEntity& wave = *waves.front();
  if (wave.isNoSpawnWave() && IsLost(wave)) wave.isNoSpawnWave(false);
  if (*Waves::areHeld) wave.isNoSpawnWave(true);
  SpawnWave(wave.wave().value, &wave);
  if (!wave.isNoSpawnWave()) SpawnWave(wave.wave().value + 1, nullptr);
}

// The game was closed between the end of the wave before and the start of this one: who makes it special never came.
bool WaveSpawnSystem::IsLost(const GameStateEntity& wave) const {
  const ChapterWaveData& data = Waves::Current(state);
  if (data.isHorde) return !wave.isHorde();
  if (!data.isBoss || Waves::IsBossJustDead(state)) return false;
  for (const GameEntity* each : kinds.All()) {
    if (each->enemyData().value->type == EnemyType::BOSS) return false;
  }
  return true;
}

void WaveSpawnSystem::SpawnWave(int wave, GameStateEntity* waveEntity) {
  const StageData& stage = *state.stageData().value;
  if (wave >= stage.stageWaveData.Count()) return;
  const ChapterWaveData& data = stage.stageWaveData[wave];
  if (waveEntity) {
    SetRole(*waveEntity, data);
  } else if (data.isBoss || data.isHorde) {
    return;
  }
  const WaveEnemies enemies{
      .stage = stage,
      .wave = data,
      .number = wave,
      .strength = EntityUtils::GetWaveMultipliers(game, stage, data, state.stateEntity()->level().value, wave),
      .xp = WaveEnemies::GetXp(wave, EntityUtils::XpMultiplier),
      .isPooled = !waveEntity,
      .bringsElites = data.isElite};
  if (waveEntity) {
    waveEntity->ReplaceHealthMultiplier(enemies.strength.health);
    waveEntity->ReplaceDamageMultiplier(enemies.strength.damage *
                                        (data.isHorde ? static_cast<double>(kHordeDamage) : 1));
    if (waveEntity->isNoSpawnWave()) return;
    if (data.isHorde) return StartHorde(*waveEntity, enemies);
    if (wave > 0 && !data.isBoss) {
      for (GameEntity* enemy : pooled.All()) enemy->inSpawnPool(false);
      return;
    }
  }
  const int count = enemies.Create(game);
  GameStateEntity& current = *state.waveEntity();
  if (!current.isHorde()) current.ReplaceCount(count);
}

// `Count` of them are still to come.
void WaveSpawnSystem::StartHorde(GameStateEntity& wave, const WaveEnemies& enemies) const {
  wave.ReplaceCount(orvell::OrvellFramework::Settings().hordeSize);
  wave.ReplaceEnemyData(WaveEnemies::KindOf(enemies.wave.enemies[0]));
  wave.ReplaceXpAmount(enemies.XpOfEachInHorde());
  wave.ReplaceEnemyChapterIndex(0);
}

void WaveSpawnSystem::SetRole(GameStateEntity& wave, const ChapterWaveData& data) const {
  wave.isHorde(data.isHorde);
  wave.isBoss(data.isBoss);
  wave.isPreSpecial(data.preHorde || data.preElite || data.preBoss);
  Announce(data);
  if (data.isHorde) {
    game.ReplaceZoomCamera(-40, 4, 0);
  } else if (!data.isBoss && data.resetCam) {
    game.ReplaceZoomCamera(-45, 10, 0);
  }
  // All that were reached so far: a run that is continued has them, too.
  for (int i = 0; i <= wave.wave().value; i++) {
    const ChapterWaveData& each = state.stageData().value->stageWaveData[i];
    if (each.isFirstMilestone) wave.isFirstMilestone(true);
    if (each.isSecondMilestone) wave.isSecondMilestone(true);
    if (each.isFinalMilestone) wave.isFinalMilestone(true);
  }
}
