/*
 * Runs a boss's charge as a chain of steps kept in the skill's `Count`: aiming, holding, dashing,
 * impact. `Start` stops the boss and shows the lane, `Update` turns the lane and fills it, then
 * lets the boss run. Nothing here leads from dashing to impact: that step is set from outside when
 * the boss hits a wall. `Crash` then undoes what the earlier steps changed on the boss.
 */
#include "run/bosses/Charge.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/world/Picture.h"
#include "player/config/GameSettings.h"
#include "run/enemies/Hazards.h"
#include "run/enemies/Steps.h"
#include "run/world/Warnings.h"

using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kMass = 1000;  // so heavy that no enemy in its way stops the boss

// However wide its boss is, a lane has one row of arrows between two rims: a drawing that repeats doesn't grow with its
// object.
void FitArrows(const engine::SceneObject& lane) {
  // Sets the repeat length from the tile's proportions and the lane's width: a tile 2 high on a
  // lane scaled to 3 gives 6.
  auto* picture = Warnings::PartOf(lane, "area").Need<engine::Picture>();
  picture->size = picture->tiles.y * lane.LocalScale().x;
}

}  // namespace

EnemyChargeActivationSystem::EnemyChargeActivationSystem(Contexts& contexts)
    : BossSkillStart(contexts, M::EnemyCharge) {}

void EnemyChargeActivationSystem::Start(GameEntity& charge, GameEntity& boss) {
  boss.ReplaceSpeed(0);
  BossSkills::Warn(BossSkills::ValuesOf(boss).charge);
  const auto& body = *boss.physicsGO().gameObject;
  // The collider's radius is in local units, so the scale makes the lane as wide as the boss
  // really is.
  const float halfWidth = body.Need<engine::CircleCollider>()->radius * body.LocalScale().x;
  Warnings::Show(charge, SaveLoadManager::Refs().enemyChargeRef, boss.view().gameObject->Position(), halfWidth);
}

EnemyChargeUpdateSystem::EnemyChargeUpdateSystem(Contexts& contexts)
    : BossSkillUpdate(contexts, M::EnemyCharge), game(contexts.game) {}

void EnemyChargeUpdateSystem::Update(GameEntity& charge, GameEntity& boss) {
  const ChargeValues& values = BossSkills::ValuesOf(boss).charge;
  // Rage speeds up the clock instead of shortening the values: at a multiplier of 2, an aim of 1
  // second is over after half a second.
  const float anger = boss.enrageMultiplier().value, lasted = Steps::Lasted(charge) * anger;
  switch (charge.count().value) {
    case ChargeStep::Aiming:
      Aim(charge, boss);
      // Aiming and holding share one bar. With an aim of 1 and a hold of 0.5 it reaches two thirds
      // here, and the next step fills the rest.
      Warnings::Fill(charge, lasted / (values.aim + values.hold));
      if (lasted <= values.aim) return;
      // From here on `Aim` isn't called any more, so the lane keeps its direction and the hero has
      // the hold time to step out of it.
      boss.isIgnoreDirection(true);
      return Steps::Next(charge, ChargeStep::Holding);
    case ChargeStep::Holding:
      Warnings::Fill(charge, (values.aim + lasted) / (values.aim + values.hold));
      if (lasted <= values.hold) return;
      boss.rigidbody().value->mass = kMass;
      return Steps::Next(charge, ChargeStep::Dashing);
    case ChargeStep::Dashing:
      DropTrail(charge, boss);
      return boss.ReplaceSpeed(values.speed);
    case ChargeStep::Impact:
      return Crash(charge, boss);
    default:
      return;
  }
}

// The front of the lane's picture points away from the hero.
void EnemyChargeUpdateSystem::Aim(const GameEntity& charge, const GameEntity& boss) const {
  // The lane's object may not be there yet, in which case there is nothing to turn.
  if (!charge.hasSkillTargetObject()) return;
  const Vec3 hero = game.playerEntity()->view().gameObject->Position();
  const Vec3 fromHero = boss.view().gameObject->Position() - hero;
  charge.skillTargetObject().value->SetRotation(engine::LookRotation(fromHero));
  FitArrows(*charge.skillTargetObject().value);
}

void EnemyChargeUpdateSystem::DropTrail(GameEntity& charge, const GameEntity& boss) {
  const TrailValues& trail = BossSkills::ValuesOf(boss).charge.trail;
  const Vec3 place = boss.position().value;
  if (trail.size <= 0) return;
  // Bombs lie at least one bomb size apart, however many frames the boss needs for the way.
  if (charge.hasLastPosition() && glm::distance(charge.lastPosition().value, place) < trail.size) return;
  charge.ReplaceLastPosition(place);
  Hazards::DropBomb(place, boss.damage().value * trail.damage, trail.size).isBossSkill(true);
}

void EnemyChargeUpdateSystem::Crash(GameEntity& charge, GameEntity& boss) const {
  boss.isIgnoreDirection(false);
  // Takes back the dash's weight. Without this the boss would go on shoving everything aside after
  // the charge.
  boss.rigidbody().value->mass = boss.mass().value;
  Warnings::Hide(charge);
  BossSkills::ShowImpact(boss.rigidbody().value->Object().Position());
  BossSkills::ThrowRing(boss, BossSkills::ValuesOf(boss).charge.ring);
  BossSkills::End(charge, boss);
}
