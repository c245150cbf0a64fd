#include "run/bosses/MovingZones.h"

#include "run/enemies/Hazards.h"
#include "run/enemies/Shots.h"
#include "run/enemies/Steps.h"

using engine::Vec3;
using M = GameMatcher;

EnemyMovingZonesActivationSystem::EnemyMovingZonesActivationSystem(Contexts& contexts)
    : BossSkillStart(contexts, M::EnemyMovingZones) {}

void EnemyMovingZonesActivationSystem::Start(GameEntity& skill, GameEntity& boss) {
  const MovingZonesValues& values = BossSkills::ValuesOf(boss).movingZones;
  for (int i = 0; i < values.zones; i++) {
    GameEntity& zone = Hazards::Put(skill.name().value, &IngameAssetRefs::enemyMovingZonesPhysicsObjectRef,
                                    boss.position().value, boss.damage().value * values.damage);
    zone.isEnemyMovingZones(true);
    zone.isBossSkill(true);
    zone.AddName(skill.name().value);
    zone.AddSize(values.size);
    zone.AddDirection(Shots::Jittered(Vec3(0), 1));
    zone.AddSpeed((boss.enrageMultiplier().value * 0.5f + 0.5f) * values.speed);
  }
  BossSkills::SetPace(boss, values.pace);
  BossSkills::WindUp(boss, values);
}

EnemyMovingZonesUpdateSystem::EnemyMovingZonesUpdateSystem(Contexts& contexts)
    : BossSkillUpdate(contexts, M::EnemyMovingZones),
      zones(contexts.game.GetGroup(
          M::AllOf({M::Projectile, M::EnemyMovingZones, M::Visual, M::Rigidbody}).NoneOf({M::Destroyed}))) {}

void EnemyMovingZonesUpdateSystem::Update(GameEntity& skill, GameEntity& boss) {
  if (Steps::Lasted(skill) <= BossSkills::ValuesOf(boss).movingZones.seconds) return;
  BossIsGone(skill);
  BossSkills::End(skill, boss);
}

void EnemyMovingZonesUpdateSystem::BossIsGone(GameEntity&) {
  for (GameEntity* zone : zones.All()) zone->gettingDestroyed(true);
}
