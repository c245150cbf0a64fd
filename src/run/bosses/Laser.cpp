#include "run/bosses/Laser.h"

#include <cmath>

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "run/enemies/Hazards.h"
#include "run/enemies/Steps.h"

using engine::Vec3;
using M = GameMatcher;

namespace {

enum Step { Warning, Firing };

}  // namespace

EnemyLaserActivationSystem::EnemyLaserActivationSystem(Contexts& contexts) : BossSkillStart(contexts, M::EnemyLaser) {}

void EnemyLaserActivationSystem::Start(GameEntity& skill, GameEntity& boss) {
  const LaserValues& values = BossSkills::ValuesOf(boss).laser;
  GameEntity& beam = BossSkills::Put(skill, boss, &IngameAssetRefs::enemyBossLaserPhysicsObjectRef,
                                     boss.position().value, values.damage);
  beam.isEnemyLaser(true);
  beam.isPermanent(true);  // it reaches the hero from a boss who is far off the screen
  beam.AddSpeed(boss.enrageMultiplier().value * (values.turn / 10));
  BossSkills::SetPace(boss, values.pace);
  BossSkills::WindUp(boss, values);
}

EnemyLaserUpdateSystem::EnemyLaserUpdateSystem(Contexts& contexts) : BossSkillUpdate(contexts, M::EnemyLaser) {}

void EnemyLaserUpdateSystem::Update(GameEntity& skill, GameEntity& boss) {
  const auto beams = ThingsOf(skill);
  if (beams.empty()) return BossSkills::End(skill, boss);  // another boss has died, which clears the field
  GameEntity* beam = beams.front();
  if (!beam->hasVisual() || !beam->hasRigidbody()) return;
  Turn(skill, *beam, boss.position().value);
  const LaserValues& values = BossSkills::ValuesOf(boss).laser;
  const float lasted = Steps::Lasted(skill);
  if (skill.count().value == Warning) {
    Hazards::Fill(*beam, {lasted / values.warning, 1, 1});
    if (lasted <= values.warning) return;
    Hazards::Strike(*beam);
    Steps::Next(skill, Firing);
  } else if (skill.count().value == Firing && lasted > values.seconds) {
    beam->gettingDestroyed(true);
    BossSkills::End(skill, boss);
  }
}

// Each boss's laser knows by itself where it points: there may be two.
void EnemyLaserUpdateSystem::Turn(GameEntity& skill, GameEntity& beam, Vec3 place) {
  const float degrees = beam.speed().value * 10 * engine::Time::Delta();
  lastWay = engine::RotateAround(skill.hasRotation() ? skill.rotation().value : lastWay, Vec3(0), degrees);
  skill.ReplaceRotation(lastWay);
  const float angle = glm::degrees(std::atan2(lastWay.y, lastWay.x));
  beam.rigidbody().value->MovePosition(engine::Vec2(place));
  beam.rigidbody().value->MoveRotation(angle);
  beam.visual().gameObject->SetEuler({angle, 270, 90});
}
