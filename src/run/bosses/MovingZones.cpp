/*
 * Sends out damaging zones from the boss and removes them when their time is up. `Start` gives
 * each zone its size, direction and speed, and `Update` is only a timer that clears the zones and
 * ends the skill.
 */
#include "run/bosses/MovingZones.h"

#include "run/enemies/Shots.h"
#include "run/enemies/Steps.h"

using engine::Vec3;
using M = GameMatcher;

EnemyMovingZonesActivationSystem::EnemyMovingZonesActivationSystem(Contexts& contexts)
    : BossSkillStart(contexts, M::EnemyMovingZones) {}

void EnemyMovingZonesActivationSystem::Start(GameEntity& skill, GameEntity& boss) {
  const MovingZonesValues& values = BossSkills::ValuesOf(boss).movingZones;
  for (int i = 0; i < values.zones; i++) {
    GameEntity& zone = BossSkills::Put(skill, boss, &IngameAssetRefs::enemyMovingZonesPhysicsObjectRef,
                                       boss.position().value, values.damage);
    // The update system finds its zones by this flag. Without it `Clear` would leave them lying.
    zone.isEnemyMovingZones(true);
    zone.AddName(skill.name().value);
    zone.AddSize(values.size);
    zone.AddDirection(Shots::Jittered(Vec3(0), 1));
    // Only half of the rage counts here: a multiplier of 1.5 makes the zones 1.25 times as fast.
    zone.AddSpeed((boss.enrageMultiplier().value * 0.5f + 0.5f) * values.speed);
  }
  BossSkills::SetPace(boss, values.pace);
  BossSkills::WindUp(boss, values);
}

EnemyMovingZonesUpdateSystem::EnemyMovingZonesUpdateSystem(Contexts& contexts)
    : BossSkillUpdate(contexts, M::EnemyMovingZones) {}

void EnemyMovingZonesUpdateSystem::Update(GameEntity& skill, GameEntity& boss) {
  if (Steps::Lasted(skill) <= BossSkills::ValuesOf(boss).movingZones.seconds) return;
  Clear(skill);
  BossSkills::End(skill, boss);
}
