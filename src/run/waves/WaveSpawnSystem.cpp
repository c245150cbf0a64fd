#include "run/waves/WaveSpawnSystem.h"

#include <set>

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/content/Assets.h"
#include "player/config/StageData.h"
#include "run/state/Display.h"
#include "run/state/EnemyDataSO.h"
#include "run/waves/BossCage.h"
#include "run/waves/WaveEnemies.h"

using engine::AssetRef;
using M = GameMatcher;

namespace {

constexpr float kHordeDamage = 0.6f;

bool IsThief(const ChapterWaveData& wave) {
  return wave.elites.Count() > 0 && WaveEnemies::KindOf(wave.elites[0])->RunsAway();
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
    if (waveEntity->isNoSpawnWave()) return data.isBoss ? CallBackCompany(data) : void();
    if (data.isHorde) return StartHorde(*waveEntity, enemies);
    if (wave > 0 && !data.isBoss) {
      for (GameEntity* enemy : pooled.All()) {
        if (enemy->isMinion()) {  // company of a boss who is dead
          enemy->gettingDestroyed(true);
          continue;
        }
        if (enemy->hasInitialPosition()) enemy->RemoveInitialPosition();  // the place was inside a cage that is gone
        enemy->inSpawnPool(false);
      }
      return;
    }
  }
  const int count = enemies.Create(game);
  if (wave == 0 && data.hordeData.from == HordeWay::AROUND) WaveEnemies::CloseRing(game);
  GameStateEntity& current = *state.waveEntity();
  if (!current.isHorde()) current.ReplaceCount(count);
}

// In a continued run the cage rises anew around the hero: company that would stand outside is moved in.
void WaveSpawnSystem::CallBackCompany(const ChapterWaveData& data) const {
  std::set<std::string> names;
  for (int i = 1; i < data.enemies.Count(); i++) names.insert(WaveEnemies::KindOf(data.enemies[i])->nameStr);
  for (const AssetRef& elite : data.elites) names.insert(WaveEnemies::KindOf(elite)->nameStr);
  const Wall cage = BossCage::Around(game, BossCage::GetSize(game));
  for (GameEntity* enemy : game.GetGroup(M::EnemyData.NoneOf({M::Enemy, M::SpawnPool})).Copy()) {
    if (!names.contains(enemy->enemyData().value->nameStr)) continue;
    if (enemy->hasLoadPosition() && cage.Contains(engine::Vec2(enemy->loadPosition().value))) continue;
    enemy->ReplaceLoadPosition(BossCage::FindPlace(game));
  }
}

// The wave's `Count` is how many of the horde are still to come.
void WaveSpawnSystem::StartHorde(GameStateEntity& wave, const WaveEnemies& enemies) const {
  wave.ReplaceCount(orvell::OrvellFramework::Settings().hordeSize);
  const std::shared_ptr<EnemyData> usual = WaveEnemies::KindOf(enemies.wave.enemies[0]);
  const auto kind = std::make_shared<EnemyData>(*usual);
  kind->baseMovementSpeed *= enemies.wave.hordeData.speed;
  wave.ReplaceEnemyData(kind);
  wave.ReplaceXpAmount(enemies.XpOfEachInHorde());
  wave.ReplaceEnemyChapterIndex(0);
}

// The camera shows a horde, and the waves after it, from farther away: a continued run looks for the last such change.
void WaveSpawnSystem::SetView(int wave) const {
  for (; wave >= 0; wave--) {
    const ChapterWaveData& each = state.stageData().value->stageWaveData[wave];
    if (each.isHorde) return game.ReplaceZoomCamera(-40, 4, 0);
    if (each.resetCam && !each.isBoss) return game.ReplaceZoomCamera(-45, 10, 0);
  }
}

// A horde may have an alert of its own. A thief has another alert than other elites: the hero must catch it.
void WaveSpawnSystem::Announce(int wave) const {
  using enum Display::Alert;
  const ChapterWaveData& data = Waves::Get(state, wave);
  if (data.preHorde) return Display::ShowAlert(Horde, Waves::Get(state, wave + 1).hordeData.text);
  if (data.preElite) return Display::ShowAlert(IsThief(Waves::Get(state, wave + 1)) ? Thief : Elite);
  if (data.preBoss) return Display::ShowAlert(Boss);
  Display::CloseAlert();
}

void WaveSpawnSystem::SetRole(GameStateEntity& wave, const ChapterWaveData& data) const {
  wave.isHorde(data.isHorde);
  wave.isBoss(data.isBoss);
  wave.isPreSpecial(data.preHorde || data.preElite || data.preBoss);
  Announce(wave.wave().value);
  SetView(wave.wave().value);
  // Marks all milestones so far, not only this wave's: a continued run needs them, too.
  for (int i = 0; i <= wave.wave().value; i++) {
    const ChapterWaveData& each = state.stageData().value->stageWaveData[i];
    if (each.isFirstMilestone) wave.isFirstMilestone(true);
    if (each.isSecondMilestone) wave.isSecondMilestone(true);
    if (each.isFinalMilestone) wave.isFinalMilestone(true);
  }
}
