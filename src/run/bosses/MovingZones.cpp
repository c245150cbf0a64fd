#include "run/bosses/MovingZones.h"

#include "run/enemies/Hazards.h"
#include "run/enemies/Shots.h"
#include "run/enemies/Steps.h"

using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kPace = 0.01f;
constexpr int kNumber = 6;
constexpr float kSize = 7, kSpeed = 8, kSeconds = 12;

}  // namespace

EnemyMovingZonesActivationSystem::EnemyMovingZonesActivationSystem(Contexts& contexts)
    : BossSkillStart(contexts, M::EnemyMovingZones) {}

void EnemyMovingZonesActivationSystem::Start(GameEntity& skill, GameEntity& boss) {
  for (int i = 0; i < kNumber; i++) {
    GameEntity& zone = Hazards::Put(skill.name().value, &IngameAssetRefs::enemyMovingZonesPhysicsObjectRef,
                                    boss.position().value, boss.damage().value * 0.5);
    zone.isEnemyMovingZones(true);
    zone.isBossSkill(true);
    zone.AddName(skill.name().value);
    zone.AddSize(kSize);
    zone.AddDirection(Shots::Jittered(Vec3(0), 1));
    zone.AddSpeed((boss.enrageMultiplier().value * 0.5f + 0.5f) * kSpeed);
  }
  BossSkills::SetPace(boss, kPace);
  BossSkills::WindUp(boss);
}

EnemyMovingZonesUpdateSystem::EnemyMovingZonesUpdateSystem(Contexts& contexts)
    : BossSkillUpdate(contexts, M::EnemyMovingZones),
      zones(contexts.game.GetGroup(
          M::AllOf({M::Projectile, M::EnemyMovingZones, M::Visual, M::Rigidbody}).NoneOf({M::Destroyed}))) {}

void EnemyMovingZonesUpdateSystem::Update(GameEntity& skill, GameEntity& boss) {
  if (Steps::Lasted(skill) <= kSeconds) return;
  BossIsGone(skill);
  BossSkills::End(skill, boss);
}

void EnemyMovingZonesUpdateSystem::BossIsGone(GameEntity&) {
  for (GameEntity* zone : zones.All()) zone->gettingDestroyed(true);
}
