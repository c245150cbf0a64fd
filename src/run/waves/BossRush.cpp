/*
 * Runs the boss rush from its start in the menu to the victory. `BossRushUpdateWaveSystem` decides
 * when a wave is over and which number follows; `BossRushWaveSpawnSystem` reacts to that number by
 * sending the boss or by releasing one pooled group and creating the next. Once an enemy is
 * neither delayed nor pooled, `BossRushEnemySpawnSystem` places it. The two drop cooldowns in the
 * game state link these systems: waves count them down, and placed enemies use them up. The cage
 * shrinks on its own, by the run's clock alone.
 */
#include "run/waves/BossRush.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/scenes/SceneTransitionManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "player/config/GameSettings.h"
#include "player/config/StageData.h"
#include "player/progress/BossRushData.h"
#include "run/enemies/Placement.h"
#include "run/state/EnemyDataSO.h"
#include "run/state/GameStateSaveData.h"
#include "run/waves/WaveEnemies.h"
#include "run/waves/Waves.h"

using engine::Random;
using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr int kWaveOfBoss = 60;       // the boss is as strong as the enemies of this wave
constexpr float kWave = 4;            // seconds from one wave to the next
constexpr int kEnd = 87, kBack = 10;  // after wave 87 the last ten come again and again
constexpr float kFromBoss = 2;        // units from the boss, towards the hero, to where enemies appear
constexpr float kSafe = 0.1f;         // seconds in which nothing hurts a new enemy
// Seconds from the boss's death to the end of the run; no new wave comes in between.
constexpr float kAfterBoss = 2;
constexpr float kBossMass = 10'000;  // nobody moves the boss, though company appears inside it
constexpr double kUltiDamage = 300;

// Copies the first four points of the setting's curve, which `Difficulty` reads as the rates at
// waves 0, 30, 60 and 90.
EntityUtils::XpRates RatesOf(const BossRushDataSetting& setting) {
  EntityUtils::XpRates rates;
  for (size_t i = 0; i < rates.size(); i++) rates[i] = setting.xpGainCurve[static_cast<int>(i)];
  return rates;
}

// Measures by the saved attack, not the hero's present one, so growing stronger during the run
// doesn't strengthen the enemies. The debuff of the run changes only their damage. Needs
// `remoteData`, without which `Begin` refuses to start.
EntityUtils::WaveMultipliers StrengthOf(int wave, const EntityUtils::XpRates& rates) {
  const auto& day = Saved<BossRushData>();
  const BossRushDataSetting& setting = day.GetSetting();
  const GameplayDebuff rule = Contexts::sharedInstance().game.gameplayDebuff().value;
  return EntityUtils::GetBossRushMultipliers(
      wave, rates,
      {.attack = day.savedAp,
       .health = setting.hpMultiplier,
       .damage = setting.damageMultiplier * day.remoteData->debuffDamage.Get(rule, 1),
       .healthRise = day.remoteData->healthRise,
       .damageRise = day.remoteData->damageRise});
}

}  // namespace

void BossRush::Begin(int difficulty) {
  if (!Saved<BossRushData>().remoteData)
    return engine::Log::Error("there is no boss rush to begin: it isn't configured");
  // Difficulty and mode are set before the scene loads, because the systems below copy their
  // setting once, when they are constructed.
  BossRushData::difficulty = difficulty;
  Saved<GameStateSaveData>().Abort();
  Saved<GameStateSaveData>().dailyModeType = DailyModeType::BossRush;
  SceneTransitionManager::LoadNewScene(SceneEnum::Game);
}

float BossRush::GetProgress() {
  const auto bosses = Contexts::sharedInstance().game.GetGroup(M::AllOf({M::Boss, M::Enemy, M::Health, M::MaxHealth}));
  // Takes the first boss found. With 250 of 1000 health left the result is 0.75; with no boss in
  // the group it is 1.
  for (const GameEntity* boss : bosses.All())
    return static_cast<float>(1 - boss->health().value / boss->maxHealth().value);
  return 1;
}

// ---- Who comes

BossRushWaveSpawnSystem::BossRushWaveSpawnSystem(Contexts& contexts)
    : ReactiveSystem(contexts.gameState.CreateCollector(GameStateMatcher::Wave)),
      game(contexts.game),
      state(contexts.gameState),
      pooled(game.GetGroup(M::SpawnPool)),
      setting(Saved<BossRushData>().GetSetting()),
      rates(RatesOf(setting)) {}

void BossRushWaveSpawnSystem::React(const std::vector<GameStateEntity*>& waves) {
  if (*Waves::areHeld) return;
  GameStateEntity& wave = *waves.front();
  const int number = wave.wave().value;
  CountDown(number == 0);
  if (number == 0) return SendBoss(wave);
  // Release first, then create: the other way round, the new enemies would leave the pool at once.
  // On wave 5 those waiting since the wave before come in, and those of wave 6 are made to wait.
  // Wave 0 pools nobody.
  SpawnWave(number, &wave);
  SpawnWave(number + 1, nullptr);
}

// Cooldowns count waves, not seconds. One that the boss's wave sets to 5 reaches 0 on the fifth
// wave after it, and then `MarkDropper` may use it. This runs before enemies are released, so they
// meet the lowered value.
void BossRushWaveSpawnSystem::CountDown(bool isFirst) const {
  if (!state.hasHealthDropCooldown()) state.ReplaceHealthDropCooldown(Random::Range(5, 15));
  if (!state.hasMainSkillDropCooldown()) state.ReplaceMainSkillDropCooldown(Random::Range(8, 11));
  if (isFirst) return;
  state.ReplaceHealthDropCooldown(state.healthDropCooldown().value - 1);
  state.ReplaceMainSkillDropCooldown(state.mainSkillDropCooldown().value - 1);
}

void BossRushWaveSpawnSystem::SendBoss(GameStateEntity& wave) const {
  const EntityUtils::WaveMultipliers strength = StrengthOf(kWaveOfBoss, rates);
  // The wave gets the plain strength, while the boss's own multipliers below also contain the boss
  // factors of the setting.
  wave.ReplaceHealthMultiplier(strength.health);
  wave.ReplaceDamageMultiplier(strength.damage);
  GameEntity& boss = *game.CreateEntity();
  // While this is set, `BossRushEnemySpawnSystem` leaves the boss alone. It must be there before
  // `EnemyData` is added, or the boss would match that system's collector at once.
  boss.isDelayed(true);
  boss.isBoss(true);
  boss.isEnemy(true);
  // The company can only be placed beside a boss that has a position.
  boss.AddPosition(Vec3(0));
  boss.AddHealthMultiplier(strength.health * static_cast<double>(setting.bossHpMultiplier));
  boss.AddDamageMultiplier(strength.damage * static_cast<double>(setting.bossDamageMultiplier));
  boss.AddEnemyData(state.megaBossData().value->GetData());
  RaiseUlti();
}

// The boss is there from the start, when the hero has learned nothing yet: his ultimate must be able to hurt it.
void BossRushWaveSpawnSystem::RaiseUlti() const {
  const auto ulti = game.ultiEntity(), hero = game.playerEntity();
  if (!ulti || !hero) return;
  const double percent = static_cast<double>(orvell::OrvellFramework::Settings().bossRushUltiDamageMultiplier);
  // With a base damage of 10, a hero's multiplier of 2 and a setting of 50, this gives 10 * 2 *
  // 300 * 50 / 100 = 3000. The maximum below keeps an ultimate that is already stronger as it is.
  const double damage = ulti->baseDamage().value * hero->damageMultiplier().value * kUltiDamage * percent / 100;
  ulti->ReplaceDamage(std::max(ulti->damage().value, damage));
}

// Waves that announce a horde, and hordes, only bring their enemies. `NextWave` skips waves with bosses or elites.
void BossRushWaveSpawnSystem::SpawnWave(int wave, GameStateEntity* waveEntity) const {
  const StageData& stage = *state.stageData().value;
  // Looking one wave ahead can pass the end of the stage's data: then nobody is created.
  if (wave >= stage.stageWaveData.Count()) return;
  const EntityUtils::WaveMultipliers strength = StrengthOf(wave, rates);
  if (waveEntity) {
    waveEntity->ReplaceHealthMultiplier(strength.health);
    waveEntity->ReplaceDamageMultiplier(strength.damage);
    // Leaving the pool is what makes these enemies match the collector of
    // `BossRushEnemySpawnSystem`. They keep the strength they were created with, even if wave
    // numbers were skipped since.
    for (GameEntity* enemy : pooled.All()) enemy->inSpawnPool(false);
    return;
  }
  const WaveEnemies enemies{.stage = stage,
                            .wave = stage.stageWaveData[wave],
                            .number = wave,
                            .strength = strength,
                            .xp = WaveEnemies::GetXp(wave, rates),
                            .isPooled = true,
                            .isSavable = false};
  // The count on the present wave's entity comes from creating the next wave, not from the enemies
  // just released.
  state.waveEntity()->ReplaceCount(enemies.Create(game));
}

// ---- Where enemies appear

BossRushEnemySpawnSystem::BossRushEnemySpawnSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::EnemyData.NoneOf({M::Delayed, M::SpawnPool}))),
      game(contexts.game),
      state(contexts.gameState),
      bosses(game.GetGroup(M::AllOf({M::Boss, M::Enemy, M::Position}))),
      weapons(game.GetGroup(M::AllOf({M::InitialSkill, M::Level}).NoneOf({M::Maxed}))) {}

void BossRushEnemySpawnSystem::React(const std::vector<GameEntity*>& enemies) {
  const auto boss = bosses.Single();
  if (!boss) return;
  // A copy, since the boss itself can be among the new enemies and `Place` may move it: the others
  // still gather around where it was.
  const Vec3 place = boss->position().value;
  for (GameEntity* enemy : enemies) {
    engine::Guarded(*this, "Place", [&] { Place(*enemy, {place.x, place.y, 0}); });
  }
}

void BossRushEnemySpawnSystem::Place(GameEntity& enemy, Vec3 boss) const {
  // With the boss at (0, 0) and the hero at (0, -6), the way is (0, -1) and the enemy appears at
  // (0, -2). An initial position of its own takes precedence.
  const Vec3 way = engine::Normalized(game.playerEntity()->position().value - boss);
  const Vec3 place = enemy.hasInitialPosition() ? enemy.initialPosition().value : boss + kFromBoss * way;
  Placement::Place(enemy, place, Placement::OwnSpeed(enemy));
  if (enemy.isBoss()) enemy.ReplaceMass(kBossMass);
  enemy.isFixedTeleport(true);
  enemy.ReplaceInvulnerable(state.time().value, kSafe);
  if (enemy.isRunner1() || enemy.isRunner2() || enemy.isRunner3()) {  // runners leave the cage again
    enemy.ReplacePhysicsPrefab(SaveLoadManager::Refs().ingameAssetRefs.swarmBossPhysicsObjectRef);
  }
  MarkDropper(enemy);
}

// An enemy carries one pickup at most, and a skill goes before health. The new cooldown is set at
// once and starts above 0, so the next enemy of the same group can't drop the same thing: if both
// are due, the first brings the skill and the second the health. Once no weapon can grow further,
// only health is left.
void BossRushEnemySpawnSystem::MarkDropper(GameEntity& enemy) const {
  if (weapons.Count() > 0 && state.hasMainSkillDropCooldown() && state.mainSkillDropCooldown().value < 1) {
    enemy.isMainSkillDropper(true);
    state.ReplaceMainSkillDropCooldown(Random::Range(4, 8));
  } else if (state.hasHealthDropCooldown() && state.healthDropCooldown().value < 1) {
    enemy.isHealthDropper(true);
    state.ReplaceHealthDropCooldown(Random::Range(3, 8));
  }
}

// ---- When the next wave comes

BossRushUpdateWaveSystem::BossRushUpdateWaveSystem(Contexts& contexts)
    : game(contexts.game),
      state(contexts.gameState),
      enemies(Waves::CountedEnemies(game)),
      bosses(Waves::CountedBosses(game)) {}

void BossRushUpdateWaveSystem::Execute() {
  // Stays 0 while the boss lives, so the test for the pause also holds back waves in the first two
  // seconds of the run.
  const float killed = state.bossKillTime().value;
  if (state.hasGameOver() || Waves::AreResting(state) || state.time().value < killed + kAfterBoss) return;
  if (killed > 0) {
    state.SetGameOver(true, false);
    game.playerEntity()->isLevelupBlocked(true);
  } else if (IsOver()) {
    Waves::GoTo(state, NextWave());
  }
}

bool BossRushUpdateWaveSystem::IsOver() const {
  // Time doesn't end a wave that its data marks as a boss's. Other waves end when their enemies
  // are gone or after four seconds: one begun at 20 is over just after 24.
  if (Waves::Current(state).isBoss) return bosses.Count() == 0;
  return enemies.Count() == 0 || state.time().value > state.stateEntity()->lastActiveTime().value + kWave;
}

int BossRushUpdateWaveSystem::NextWave() const {
  const int wave = state.wave().value;
  // Looks two waves ahead because the enemies of `wave + 1` are already in the pool, and entering
  // that wave would create those of `wave + 2`. If wave 10 is a horde, wave 8 leads to 11: that
  // releases the enemies of 9 and creates those of 12, and the horde is left out.
  const ChapterWaveData& coming = Waves::Get(state, wave + 2);
  const int next = coming.isHorde || coming.isElite || coming.isBoss ? wave + 3 : wave + 1;
  // 87 becomes 77 and 89 becomes 79, so this returns no number above 86.
  return next >= kEnd ? next - kBack : next;
}

// ---- The cage

BossRushCageSystem::BossRushCageSystem(Contexts& contexts)
    : game(contexts.game), state(contexts.gameState), setting(Saved<BossRushData>().GetSetting()) {}

void BossRushCageSystem::Execute() {
  const auto cage = game.bossCageEntity();
  if (!cage || !cage->hasVisual()) return;
  const float since = state.time().value - setting.cageShrinkStartTime,
              seconds = setting.cageShrinkEndTime - setting.cageShrinkStartTime;
  // Follows from the clock instead of adding up steps. With a start at 60 and an end at 180,
  // second 90 gives 0.25, and a scale going from 2 to 1 is then 1.75. If the end isn't after the
  // start, the cage jumps to its target at the start, without a division by zero.
  const float way = seconds > 0 ? std::clamp(since / seconds, 0.0f, 1.0f) : since >= 0 ? 1 : 0;
  cage->visual().gameObject->SetLocalScale(Vec3(std::lerp(setting.cageStartingScale, setting.cageTargetScale, way)));
}
