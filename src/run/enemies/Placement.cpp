#include "run/enemies/Placement.h"

#include <utility>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "player/config/GameSettings.h"
#include "player/skills/Buffs.h"
#include "run/state/EnemyData.h"
#include "run/world/Pool.h"

using engine::Vec3;

namespace {

constexpr double kBigBoss = 1.3;
constexpr float kRunDebuff = 1.3f;
constexpr Vec3 kAboveScreen(0, 7, -50);  // where a boss appears, seen from the hero: towards the camera

bool Suffers(GameplayDebuff debuff) {
  GameContext& game = Contexts::sharedInstance().game;
  return game.hasGameplayDebuff() && game.gameplayDebuff().value == debuff;
}

void SetStrength(GameEntity& enemy) {
  const EnemyData& kind = *enemy.enemyData().value;
  const double health = enemy.healthMultiplier().value * static_cast<double>(kind.baseHealth);
  const double left = enemy.hasInitialHealth() ? enemy.initialHealth().value : health;
  if (enemy.hasInitialHealth()) enemy.ReplaceMaxHealth(health);
  if (left <= 0) enemy.gettingDestroyed(true);  // the enemy was dying as the run was saved: it isn't killed twice
  enemy.ReplaceHealth(left > 0 ? left : health);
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

// The flag by which the systems of a type know their enemies. A type without one only walks.
constexpr std::pair<EnemyType, void (GameEntity::*)(bool)> kMarks[] = {
    {EnemyType::MELEE1, &GameEntity::isMelee1},     {EnemyType::MELEE2, &GameEntity::isMelee2},
    {EnemyType::MELEE3, &GameEntity::isMelee3},     {EnemyType::MELEE4, &GameEntity::isMelee4},
    {EnemyType::MELEE5, &GameEntity::isMelee5},     {EnemyType::RANGE1, &GameEntity::isRange1},
    {EnemyType::RANGE2, &GameEntity::isRange2},     {EnemyType::RANGE3, &GameEntity::isRange3},
    {EnemyType::RANGE4, &GameEntity::isRange4},     {EnemyType::ONDEATH1, &GameEntity::isOnDeath1},
    {EnemyType::ONDEATH2, &GameEntity::isOnDeath2}, {EnemyType::ONDEATH3, &GameEntity::isOnDeath3},
    {EnemyType::RUNNER1, &GameEntity::isRunner1},   {EnemyType::RUNNER2, &GameEntity::isRunner2},
    {EnemyType::RUNNER3, &GameEntity::isRunner3}};

// Gives the enemy the values that its type uses.
void AddValues(GameEntity& enemy) {
  const EnemyData& kind = *enemy.enemyData().value;
  const bool willFall = kind.type == EnemyType::MELEE1 && !enemy.isMinion();  // the cooldown belongs to its remains
  if (kind.ShowCooldown() && !willFall) enemy.ReplaceCooldown(kind.cooldown);
  if (kind.ShowRanged()) {
    enemy.isRanged(true);
    enemy.ReplaceRange(kind.range);
  }
  if (kind.ShowProjectileSpeed()) enemy.ReplaceEnemyProjectileSpeed(kind.projectileSpeed);
  if (kind.ShowProjectileCount()) enemy.ReplaceProjectileCount(static_cast<float>(kind.projectileCount));
}

void BeginZigzag(GameEntity& runner, Vec3 way) {
  runner.ReplaceInitialDirection(way);
  const float now = Contexts::sharedInstance().gameState.time().value;
  runner.ReplaceLastActiveTime(now - runner.cooldown().value);  // the runner's first leg begins at once
  runner.ReplaceCount(0);
}

void SetArchetype(GameEntity& enemy, Vec3 way) {
  const EnemyData& kind = *enemy.enemyData().value;
  AddValues(enemy);
  for (const auto& [type, mark] : kMarks) {
    if (type == kind.type) (enemy.*mark)(true);
  }
  if (kind.type == EnemyType::BOSS) MakeBoss(enemy);
  enemy.isSpeedUp(enemy.isMelee5());
  enemy.isPredict(enemy.isRange1() && kind.prediction);
  if (enemy.isRunner2()) BeginZigzag(enemy, way);
}

// Enemies that only cross the screen pass through the walls of an arena: they would run against them for ever.
const engine::AssetRef& BodyOf(const GameEntity& enemy) {
  const auto& refs = SaveLoadManager::Refs().ingameAssetRefs;
  if (enemy.isBoss() || enemy.isElite()) return refs.bossAndElitePhysicsObjectRef;
  const bool crosses = enemy.isRunner1() || enemy.isRunner2() || enemy.isSwarm();
  const bool hasWalls = Contexts::sharedInstance().game.isWallSpawn();
  return crosses && hasWalls ? refs.swarmBossPhysicsObjectRef : refs.enemyPhysicsObjectRef;
}

// Enemies of equal size would stand in rows like bricks when they crowd together.
float RadiusOf(const GameEntity& enemy) {
  const float usual = enemy.enemyData().value->radius;
  return enemy.isBoss() || enemy.isElite() ? usual : usual * Pool::BreadthInCrowd(enemy.creationIndex());
}

}  // namespace

float Placement::OwnSpeed(const GameEntity& enemy) { return enemy.enemyData().value->baseMovementSpeed * kSpeed; }

void Placement::Place(GameEntity& enemy, Vec3 place, float speed) {
  Contexts& contexts = Contexts::sharedInstance();
  const EnemyData& kind = *enemy.enemyData().value;
  const Vec3 hero = contexts.game.playerEntity()->position().value, way = engine::Normalized(hero - place);
  enemy.isEnemy(true);
  SetStrength(enemy);
  SetArchetype(enemy, way);
  if (enemy.isBoss()) place = hero + kAboveScreen;
  enemy.isFixedTeleport(kind.fixedTeleport || enemy.isElite());
  enemy.isSpawnScaling(!enemy.isBoss() && !enemy.hasLoadPosition());  // an enemy of a continued run doesn't grow again
  enemy.ReplacePosition(place);
  enemy.gettingTracked(enemy.isElite() && enemy.isRunner2());  // it carries a chest: the screen points to it
  enemy.ReplaceDirection(enemy.hasLoadDirection() ? enemy.loadDirection().value : way);
  enemy.ReplaceSpeed(Suffers(GameplayDebuff::Run) ? speed * kRunDebuff : speed);
  enemy.ReplaceAddressablePrefab(kind.GetAssetReference());
  enemy.ReplacePhysicsPrefab(BodyOf(enemy));
  enemy.ReplaceRadius(RadiusOf(enemy));
  enemy.ReplaceMass(kind.mass);
  enemy.ReplaceWaveId(contexts.gameState.wave().value);
  enemy.ReplaceId(enemy.creationIndex());
  enemy.ReplaceKnockbackInfo(kind.knockbackMultiplier, kind.maxKnockback);
}
