/*
 * Sweeps one or more beams around a boss. `Start` puts the beams down, and `Update` turns one
 * shared direction each frame and lays all beams around it, first as a warning and then as a
 * strike. The direction is kept on the skill, and the system remembers the latest one for a skill
 * that has none yet.
 */
#include "run/bosses/Laser.h"

#include <algorithm>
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

void Lay(GameEntity& beam, Vec3 place, Vec3 way, float turned) {
  const float angle = glm::degrees(std::atan2(way.y, way.x)) + turned;
  beam.rigidbody().value->MovePosition(engine::Vec2(place));
  beam.rigidbody().value->MoveRotation(angle);
  beam.visual().gameObject->SetEuler({angle, 270, 90});
}

}  // namespace

EnemyLaserActivationSystem::EnemyLaserActivationSystem(Contexts& contexts) : BossSkillStart(contexts, M::EnemyLaser) {}

void EnemyLaserActivationSystem::Start(GameEntity& skill, GameEntity& boss) {
  const LaserValues& values = BossSkills::ValuesOf(boss).laser;
  // There is at least one beam, even if the values name none.
  for (int i = 0; i < std::max(1, values.beams); i++) {
    GameEntity& beam = BossSkills::Put(skill, boss, &IngameAssetRefs::enemyBossLaserPhysicsObjectRef,
                                       boss.position().value, values.damage);
    beam.isEnemyLaser(true);
    beam.isPermanent(true);  // the beam stays although its boss is far off the screen: it may reach the hero
    // Holds a tenth of the turning speed, and `Update` multiplies by 10 again. A turn of 30 at a
    // multiplier of 1.5 is stored as 4.5 and used as 45.
    beam.AddSpeed(boss.enrageMultiplier().value * (values.turn / 10));
  }
  if (values.swing > 0) {
    const Vec3 hero = Contexts::sharedInstance().game.playerEntity()->position().value;
    // A swinging laser begins in the hero's direction, while others go on from the direction kept
    // before.
    skill.ReplaceRotation(engine::Normalized(hero - boss.position().value));
  }
  BossSkills::SetPace(boss, values.pace);
  BossSkills::WindUp(boss, values);
}

EnemyLaserUpdateSystem::EnemyLaserUpdateSystem(Contexts& contexts) : BossSkillUpdate(contexts, M::EnemyLaser) {}

void EnemyLaserUpdateSystem::Update(GameEntity& skill, GameEntity& boss) {
  const auto beams = ThingsOf(skill);
  if (beams.empty()) return BossSkills::End(skill, boss);  // another boss has died, which removes all beams
  // `Lay` needs both the body and the look of a beam, so the skill waits until all beams have
  // them.
  if (!std::ranges::all_of(beams, [](const GameEntity* each) { return each->hasVisual() && each->hasRigidbody(); }))
    return;
  const LaserValues& values = BossSkills::ValuesOf(boss).laser;
  // Comes before the loop, which reads `lastWay`. All beams have the same speed, so the first one
  // speaks for all.
  Turn(skill, values, beams.front()->speed().value * 10);
  const float lasted = Steps::Lasted(skill);
  // Worked out once for the frame, so that all beams strike together before the step changes.
  const bool isDue = skill.count().value == Warning && lasted > values.warning;
  for (size_t i = 0; i < beams.size(); i++) {
    // Spreads the beams evenly: three of them lie at 0, 120 and 240 degrees from the shared
    // direction.
    Lay(*beams[i], boss.position().value, lastWay, 360 * static_cast<float>(i) / static_cast<float>(beams.size()));
    if (skill.count().value == Warning) Hazards::Fill(*beams[i], {lasted / values.warning, 1, 1});
    if (isDue) Hazards::Strike(*beams[i]);
  }
  if (isDue) return Steps::Next(skill, Firing);
  if (skill.count().value != Firing || lasted <= values.seconds) return;
  Clear(skill);
  BossSkills::End(skill, boss);
}

// Two bosses may have a laser: each keeps its own direction. A beam that swings slows down before it turns back.
void EnemyLaserUpdateSystem::Turn(GameEntity& skill, const LaserValues& values, float speed) {
  // With a swing of 2 the beam has full speed at 0 seconds, stands still at 1 and runs back at
  // full speed at 2.
  if (values.swing > 0) speed *= std::cos(glm::pi<float>() * Steps::Lasted(skill) / values.swing);
  const Vec3 way = skill.hasRotation() ? skill.rotation().value : lastWay;
  lastWay = engine::RotateAround(way, Vec3(0), speed * engine::Time::Delta());
  skill.ReplaceRotation(lastWay);
}
