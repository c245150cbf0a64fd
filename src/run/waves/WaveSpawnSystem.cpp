#include "run/waves/WaveSpawnSystem.h"

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/content/Assets.h"
#include "player/config/StageData.h"
#include "run/state/Display.h"
#include "run/state/EnemyDataSO.h"
#include "run/waves/WaveEnemies.h"

using M = GameMatcher;

namespace {

constexpr float kHordeDamage = 0.6f;

void Announce(const ChapterWaveData& data) {
  using enum Display::Alert;
  if (data.preHorde) return Display::ShowAlert(Horde);
  if (data.preElite) return Display::ShowAlert(Elite);
  if (data.preBoss) return Display::ShowAlert(Boss);
  Display::CloseAlert();
}

}  // namespace

WaveSpawnSystem::WaveSpawnSystem(Contexts& contexts)
    : ReactiveSystem(contexts.gameState.CreateCollector(GameStateMatcher::Wave)),
      game(contexts.game),
      state(contexts.gameState),
      pooled(game.GetGroup(M::SpawnPool)) {}

void WaveSpawnSystem::React(const std::vector<GameStateEntity*>& waves) {
  GameStateEntity& wave = *waves.front();
  wave.isActive(true);
  if (*Waves::areHeld) wave.isNoSpawnWave(true);
  SpawnWave(wave.wave().value, &wave);
  if (!wave.isNoSpawnWave()) SpawnWave(wave.wave().value + 1, nullptr);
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
      .ofCompany = data.isBoss ? std::optional(Waves::StrengthOfCrowd(game, state)) : std::nullopt,
      .xp = WaveEnemies::GetXp(wave, EntityUtils::XpMultiplier),
      .isPooled = !waveEntity,
      .bringsElites = data.isElite};
  if (waveEntity) {
    EntityUtils::WaveMultipliers strength = enemies.strength;
    if (data.isHorde) {
      strength.health *= static_cast<double>(data.crowdHealth);
      strength.damage *= static_cast<double>(data.crowdDamage * kHordeDamage);
    }
    waveEntity->ReplaceHealthMultiplier(strength.health);
    waveEntity->ReplaceDamageMultiplier(strength.damage);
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

// A horde is seen from afar, and so is all that follows it: also when the run was closed meanwhile.
void WaveSpawnSystem::SetView(int wave) const {
  for (; wave >= 0; wave--) {
    const ChapterWaveData& each = state.stageData().value->stageWaveData[wave];
    if (each.isHorde) return game.ReplaceZoomCamera(-40, 4, 0);
    if (each.resetCam && !each.isBoss) return game.ReplaceZoomCamera(-45, 10, 0);
  }
}

void WaveSpawnSystem::SetRole(GameStateEntity& wave, const ChapterWaveData& data) const {
  wave.isHorde(data.isHorde);
  wave.isBoss(data.isBoss);
  wave.isPreSpecial(data.preHorde || data.preElite || data.preBoss);
  Announce(data);
  SetView(wave.wave().value);
  // All that were reached so far: a run that is continued has them, too.
  for (int i = 0; i <= wave.wave().value; i++) {
    const ChapterWaveData& each = state.stageData().value->stageWaveData[i];
    if (each.isFirstMilestone) wave.isFirstMilestone(true);
    if (each.isSecondMilestone) wave.isSecondMilestone(true);
    if (each.isFinalMilestone) wave.isFinalMilestone(true);
  }
}
