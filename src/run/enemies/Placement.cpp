#include "run/enemies/Placement.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "player/config/GameSettings.h"
#include "player/skills/Buffs.h"
#include "run/enemies/EnemyData.h"

using engine::Vec3;

namespace {

constexpr double kBigBoss = 1.3;
constexpr float kRunDebuff = 1.3f;
constexpr Vec3 kAboveScreen(0, 7, -50);  // towards the camera

bool Suffers(GameplayDebuff debuff) {
  GameContext& game = Contexts::sharedInstance().game;
  return game.hasGameplayDebuff() && game.gameplayDebuff().value == debuff;
}

void SetStrength(GameEntity& enemy) {
  const EnemyData& kind = *enemy.enemyData().value;
  const double health = enemy.healthMultiplier().value * static_cast<double>(kind.baseHealth);
  if (enemy.hasInitialHealth()) enemy.ReplaceMaxHealth(health);
  enemy.ReplaceHealth(enemy.hasInitialHealth() ? enemy.initialHealth().value : health);
  enemy.ReplaceDamage(enemy.damageMultiplier().value * static_cast<double>(kind.baseDamage));
}

void MakeBoss(GameEntity& boss) {
  const auto& settings = orvell::OrvellFramework::Settings();
  boss.isBoss(true);
  boss.isUntargetable(true);
  boss.ReplaceLastActiveTime(Contexts::sharedInstance().gameState.time().value);
  boss.ReplaceEnrageMultiplier(1);
  boss.ReplaceHealth(boss.health().value * static_cast<double>(settings.bossHealthMultiplier / 100) *
                     (Suffers(GameplayDebuff::BigBoss) ? kBigBoss : 1));
  boss.ReplaceDamage(boss.damage().value * static_cast<double>(settings.bossDamageMultiplier / 100));
}

void AddCooldown(GameEntity& enemy) { enemy.ReplaceCooldown(enemy.enemyData().value->cooldown); }

void MakeShooter(GameEntity& enemy, bool shoots) {
  enemy.isRanged(true);
  enemy.ReplaceRange(enemy.enemyData().value->range);
  if (shoots) enemy.ReplaceEnemyProjectileSpeed(enemy.enemyData().value->projectileSpeed);
  AddCooldown(enemy);
}

void AddProjectileCount(GameEntity& enemy) {
  enemy.ReplaceProjectileCount(static_cast<float>(enemy.enemyData().value->projectileCount));
}

void MakeZigzag(GameEntity& runner, Vec3 way) {
  runner.isRunner2(true);
  runner.ReplaceInitialDirection(way);
  AddCooldown(runner);
  const float now = Contexts::sharedInstance().gameState.time().value;
  runner.ReplaceLastActiveTime(now - runner.cooldown().value);  // its first leg begins at once
  runner.ReplaceCount(0);
}

// What his systems know him by.
void SetArchetype(GameEntity& enemy, Vec3 way) {
  const EnemyData& kind = *enemy.enemyData().value;
  switch (kind.type) {
    case EnemyType::BOSS:
      return MakeBoss(enemy);
    case EnemyType::MELEE1:
      if (enemy.isMinion()) AddCooldown(enemy);
      return enemy.isMelee1(true);
    case EnemyType::MELEE2:
      return enemy.isMelee2(true);
    case EnemyType::MELEE3:
      return enemy.isMelee3(true);
    case EnemyType::MELEE4:
      enemy.ReplaceEnemyProjectileSpeed(kind.projectileSpeed);
      AddProjectileCount(enemy);
      return enemy.isMelee4(true);
    case EnemyType::MELEE5:
      enemy.isSpeedUp(true);
      AddCooldown(enemy);
      return enemy.isMelee5(true);
    case EnemyType::RANGE1:
      enemy.isPredict(kind.prediction);
      MakeShooter(enemy, true);
      return enemy.isRange1(true);
    case EnemyType::RANGE2:
      MakeShooter(enemy, true);
      AddProjectileCount(enemy);
      return enemy.isRange2(true);
    case EnemyType::RANGE3:
      MakeShooter(enemy, true);
      return enemy.isRange3(true);
    case EnemyType::RANGE4:
      MakeShooter(enemy, false);
      return enemy.isRange4(true);
    case EnemyType::ONDEATH1:
      return enemy.isOnDeath1(true);
    case EnemyType::ONDEATH2:
      AddCooldown(enemy);
      return enemy.isOnDeath2(true);
    case EnemyType::ONDEATH3:
      return enemy.isOnDeath3(true);
    case EnemyType::RUNNER1:
      return enemy.isRunner1(true);
    case EnemyType::RUNNER2:
      return MakeZigzag(enemy, way);
    case EnemyType::RUNNER3:
      return enemy.isRunner3(true);
    case EnemyType::NONE:
    case EnemyType::WEAK1:
    case EnemyType::WEAK2:
    case EnemyType::WEAK3:
    case EnemyType::WEAK4:
    case EnemyType::WEAK5:
    case EnemyType::MEDIUM1:
    case EnemyType::STRONG1:
    case EnemyType::STRONG2:
    case EnemyType::STRONG3:
    case EnemyType::STRONG4:
    case EnemyType::STRONG5:
      return;  // they only walk
  }
}

// Who only crosses the screen would run against the walls of an arena for ever: they don't stop him.
const engine::AssetRef& BodyOf(const GameEntity& enemy) {
  const auto& refs = SaveLoadManager::Refs().ingameAssetRefs;
  if (enemy.isBoss() || enemy.isElite()) return refs.bossAndElitePhysicsObjectRef;
  const bool crosses = enemy.isRunner1() || enemy.isRunner2() || enemy.isSwarm();
  const bool hasWalls = Contexts::sharedInstance().game.isWallSpawn();
  return crosses && hasWalls ? refs.swarmBossPhysicsObjectRef : refs.enemyPhysicsObjectRef;
}

}  // namespace

void Placement::Place(GameEntity& enemy, Vec3 place, float speed) {
  Contexts& contexts = Contexts::sharedInstance();
  const EnemyData& kind = *enemy.enemyData().value;
  const Vec3 hero = contexts.game.playerEntity()->position().value, way = engine::Normalized(hero - place);
  enemy.isEnemy(true);
  SetStrength(enemy);
  SetArchetype(enemy, way);
  if (enemy.isBoss()) place = hero + kAboveScreen;
  enemy.isFixedTeleport(kind.fixedTeleport || enemy.isElite());
  enemy.isSpawnScaling(!enemy.isBoss());
  enemy.ReplacePosition(enemy.hasLoadPosition() ? enemy.loadPosition().value : place);
  enemy.ReplaceDirection(enemy.hasLoadDirection() ? enemy.loadDirection().value : way);
  enemy.ReplaceSpeed(Suffers(GameplayDebuff::Run) ? speed * kRunDebuff : speed);
  enemy.ReplaceAddressablePrefab(kind.GetAssetReference());
  enemy.ReplacePhysicsPrefab(BodyOf(enemy));
  enemy.ReplaceRadius(kind.radius);
  enemy.ReplaceMass(kind.mass);
  enemy.ReplaceWaveId(contexts.gameState.wave().value);
  enemy.ReplaceId(enemy.creationIndex());
  enemy.ReplaceKnockbackInfo(kind.knockbackMultiplier, kind.maxKnockback);
}
