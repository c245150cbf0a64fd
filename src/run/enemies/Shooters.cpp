/*
 * Runs the attacks of the ranged enemies, RANGE1 to RANGE4. RANGE1 shoots at once and has no
 * steps; the others begin a cast and then go through numbered steps, kept in Count and timed with
 * Steps::Lasted, until Casts::End. Each system therefore asks first whether the enemy has a Count:
 * if so the cast goes on, if not Casts::MayBegin decides about a new one. RANGE3 also steers a
 * laser entity, found again in each pass by the id in LinkedEntity.
 */
#include "run/enemies/Shooters.h"

#include <algorithm>
#include <cmath>

#include "base/save/SaveLoadManager.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/world/Animator.h"
#include "engine/world/LineRenderer.h"
#include "player/config/GameSettings.h"
#include "run/enemies/Casts.h"
#include "run/enemies/Hazards.h"
#include "run/enemies/Minions.h"
#include "run/enemies/Shots.h"
#include "run/state/EnemyData.h"
#include "run/world/PoolManager.h"
#include "run/world/VisualReferences.h"

using engine::Random;
using engine::Vec2;
using engine::Vec3;
using M = GameMatcher;

namespace {

// RANGE2: the steps of a cast, in its `Count`. A fan of shots ends each of the odd steps from first to last.
constexpr int kReady = 0, kFirstVolley = 1, kLastVolley = 7;
constexpr float kUntilWarning = 0.25f, kBetweenVolleys = 1;

// RANGE3: the steps of a beam
constexpr int kAiming = 0, kGrowing = 1, kStaying = 2;
constexpr float kBeamStays = 1.5f, kBeamStart = 2, kBeamWidth = 1;
constexpr float kBeamLength = 4;  // units of beam for each unit of the enemy's range

// RANGE4
constexpr int kResting = 1;  // the enemy's step after it has called minions
constexpr float kCallStep = 1;

// `way` must have length 1: it is both the direction and the offset, so the shot starts one unit
// ahead of the enemy.
void Shoot(const GameEntity& enemy, const char* look, Vec3 way) {
  EnemyShot shot;
  shot.damage = enemy.damage().value;
  shot.speed = Vec2(enemy.enemyProjectileSpeed().value);
  shot.look = look;
  Shots::Shoot(shot, enemy.position().value + way, way).AddPierceCount(1);
}

}  // namespace

// ---- RANGE1

RangedEnemyProjectileSystem::RangedEnemyProjectileSystem(Contexts& contexts)
    : state(contexts.gameState),
      shooters(contexts.game.GetGroup(M::AllOf({M::Enemy, M::InRange, M::Ranged, M::Range1}))) {}

void RangedEnemyProjectileSystem::Execute() {
  for (GameEntity* enemy : shooters.All()) {
    if (!Casts::MayBegin(*enemy)) continue;
    // Noted before the shot, as the time from which MayBegin can judge the next one.
    Casts::RememberTime(*enemy);
    Vec3 way = enemy->direction().value;
    // Only a random 30 to 100 percent of the lead is added, so shots at a moving hero spread. The
    // sum is normalized below, as Shoot needs a direction of length 1.
    if (enemy->isPredict()) way += Shots::Lead(*enemy, enemy->enemyProjectileSpeed().value) * Random::Range(0.3f, 1.0f);
    Shoot(*enemy, "EnemyProjectile", engine::Normalized(way));
    if (enemy->hasAnimator()) enemy->animator().value->SetTrigger("Attack");
  }
}

// ---- RANGE2

namespace {

// The light that tells of the coming shots.
void ShowWarning(const GameEntity& enemy, bool isShown) {
  enemy.visualReferences().value->particleSystems[0]->Object().SetActive(isShown);
}

// The fan begins at one side and ends one shot before the other.
void ShootFan(GameEntity& enemy) {
  const float number = enemy.projectileCount().value + static_cast<float>(Random::Range(-1, 2));
  const float angle = Random::Range(70.0f, 100.0f);
  for (int i = 0; static_cast<float>(i) < number; i++) {
    // With an angle of 80 and 4 shots the turns are -40, -20, 0 and 20 degrees. A number of 0 or
    // less never gets here, so the division is sound.
    const float turn = angle / number * static_cast<float>(i) - angle / 2;
    const Vec3 way = engine::RotateAround(enemy.direction().value, Vec3(0), turn);
    Shoot(enemy, "Range2EnemyProjectile", engine::Normalized(way));
  }
}

// The step goes 0, 1, 3, 5, 7, 9. The warning light comes on after a quarter of a second, a fan
// follows about each second from steps 1, 3, 5 and 7, and step 9 ends the cast. That makes four
// fans in a little over four seconds, with the light on until the end.
void GoOnShooting(GameEntity& enemy) {
  const int step = enemy.count().value;
  if (step > kLastVolley) {
    Casts::End(enemy);
    enemy.animator().value->SetTrigger("Idle");
    ShowWarning(enemy, false);
  } else if (step == kReady && Steps::Lasted(enemy) > kUntilWarning) {
    ShowWarning(enemy, true);
    Steps::Next(enemy, kFirstVolley);
  } else if (step != kReady && Steps::Lasted(enemy) > kBetweenVolleys) {
    ShootFan(enemy);
    Steps::Next(enemy, step + 2);
  }
}

}  // namespace

// Count or InRange is enough to be in the group: an enemy in mid-cast stays in it when the hero
// walks out of range, and so finishes its cast.
Range2System::Range2System(Contexts& contexts)
    : shooters(contexts.game.GetGroup(
          M::AllOf({M::Enemy, M::Ranged, M::Range2, M::Animator, M::VisualReferences}).AnyOf({M::Count, M::InRange}))) {
}

void Range2System::Execute() {
  for (GameEntity* enemy : shooters.All()) {
    if (enemy->hasCount()) {
      GoOnShooting(*enemy);
    } else if (Casts::MayBegin(*enemy)) {
      Casts::Begin(*enemy, false);
      enemy->animator().value->SetTrigger("Attack");
    }
  }
}

// ---- RANGE3

Range3System::Range3System(Contexts& contexts)
    : game(contexts.game),
      shooters(game.GetGroup(M::AllOf({M::Enemy, M::Ranged, M::Range3}).AnyOf({M::Count, M::InRange}))) {}

void Range3System::Execute() {
  for (GameEntity* enemy : shooters.All()) {
    if (!enemy->hasCount()) {
      if (Casts::MayBegin(*enemy)) Begin(*enemy);
      continue;
    }
    const auto laser = enemy->hasLinkedEntity() ? GetEntityWithId(game, enemy->linkedEntity().id) : nullptr;
    if (!laser) continue;
    if (laser->hasRigidbody()) {  // hits may push a laser that has a body
      // The offset was fixed in Begin, so the laser keeps its place relative to the enemy.
      laser->rigidbody().value->MovePosition(Vec2(enemy->position().value + laser->distanceToPlayer().value));
    }
    const int step = enemy->count().value;
    // The line and the body may arrive later than the entity. Until both are there the beam stays
    // in this step.
    if (step == kAiming && laser->hasLineRenderer() && laser->hasRigidbody()) {
      Aim(*enemy, *laser);
    } else if (step == kGrowing && laser->hasLineRenderer()) {
      Grow(*enemy, *laser);
    } else if (step == kStaying && Steps::Lasted(*enemy) > kBeamStays) {
      // The laser goes in the same pass as the cast ends, so no beam outlives its cast.
      laser->gettingDestroyed(true);
      Casts::End(*enemy);
    }
  }
}

// Creates the laser two units from the enemy towards the hero, and links the two. The beam itself
// appears only in Aim and Grow.
void Range3System::Begin(GameEntity& enemy) {
  const Vec3 hero = game.playerEntity()->position().value, place = enemy.position().value;
  const Vec3 start = engine::Normalized(hero - place) * kBeamStart;
  GameEntity& laser = Hazards::Put("EnemyRangeLaser", &IngameAssetRefs::enemyRangeLaserPhysicsObjectRef, place + start,
                                   enemy.damage().value);
  laser.isRanged(true);
  laser.isEnemyRangeLaser(true);
  laser.isPermanent(true);
  // The laser needs its id before the enemy can store it in LinkedEntity, through which Execute
  // finds the laser.
  laser.AddId(laser.creationIndex());
  laser.AddSpeed(enemy.enemyProjectileSpeed().value);
  laser.AddDistanceToPlayer(start);  // for a laser this is the way from its enemy
  laser.AddTargetPosition(hero);
  laser.AddTimePassed(0);
  enemy.ReplaceLinkedEntity(laser.id().value);
  Casts::Begin(enemy, true);
  if (enemy.hasAnimator()) enemy.animator().value->SetTrigger("Attack");
}

// Gives the line two points in the same place, so the beam starts with no length, and turns the
// laser once. Grow then moves the second point.
void Range3System::Aim(GameEntity& enemy, GameEntity& laser) {
  for (const engine::Ref<engine::LineRenderer>& line : laser.lineRenderer().value) {
    line->SetCount(2);
    line->SetPoint(0, Vec3(0));
    line->SetPoint(1, Vec3(0));
  }
  laser.hitEffectObject().value->SetActive(true);
  const Vec3 way = enemy.direction().value;
  // A way straight up gives -90 + 90 = 0 degrees, which leaves the y axis pointing up.
  laser.rigidbody().value->SetAngle(glm::degrees(std::atan2(-way.y, -way.x)) + 90);  // the laser lies along its y axis
  Steps::Next(enemy, kGrowing);
}

void Range3System::Grow(GameEntity& enemy, GameEntity& laser) {
  const float speed = laser.speed().value;
  // The beam grows for 1 / speed seconds, half a second at a speed of 2. A speed of 0 is caught
  // first, before the division, and skips the growth.
  if (speed <= 0 || Steps::Lasted(enemy) > 1 / speed) return Steps::Next(enemy, kStaying);
  laser.ReplaceTimePassed(laser.timePassed().value + Steps::PartOf(1 / speed));
  // TimePassed is the share of the growth that is done. With a range of 3 and a share of 0.5 the
  // beam is 3 * 4 * 0.5 = 6 units long.
  const float length = enemy.range().value * kBeamLength * std::clamp(laser.timePassed().value, 0.0f, 1.0f);
  const Vec3 end = enemy.direction().value * length;
  for (const engine::Ref<engine::LineRenderer>& line : laser.lineRenderer().value) line->SetPoint(1, end);
  laser.hitEffectObject().value->SetPosition(laser.position().value + end);
  // The cast relies on the laser's physics template having a box collider.
  auto& box = static_cast<engine::BoxCollider&>(*laser.collider().value);
  box.size = {kBeamWidth, length};
  // A box is placed by its centre, so half the length puts its near end at the laser's origin: a
  // beam of 6 has its centre at 3.
  box.offset = {0, length / 2};
}

// ---- RANGE4

namespace {

void ShowCall(const engine::AssetRef& effect, Vec3 place, engine::Quat rotation) {
  (*PoolManager::instance)->InstantiateAsync(effect, place, nullptr, rotation, false, [](engine::SceneObject* object) {
    // The object is handed over in a callback, so it can be switched on only here.
    object->SetActive(true);
  });
}

// Calls three minions: one 6 units straight ahead, and two that are 4 units ahead and 4 to either
// side. Each gets an effect at its place.
void Call(const GameEntity& enemy) {
  const Vec3 ahead = enemy.direction().value, right = enemy.visual().gameObject->Right();
  for (const Vec3 way : {6.0f * ahead, 4.0f * ahead + 4.0f * right, 4.0f * ahead - 4.0f * right}) {
    GameEntity& minion = Minions::Make(enemy, enemy.enemyData().value->minionData, enemy.position().value + way);
    // Placement comes in a later pass and reads this flag: a MELEE1 that is a minion gets its
    // cooldown at once.
    minion.isMinion(true);
    minion.isCasting(true);  // the minion stands still until it has grown
    // The effect uses the minion's InitialPosition, not the point asked for, because Minions::Make
    // may have moved it in from a wall.
    ShowCall(SaveLoadManager::Refs().eliteRange4Effect2VisualRef, minion.initialPosition().value, {1, 0, 0, 0});
  }
}

}  // namespace

// As with RANGE2, a Count keeps the caller in the group when the hero leaves its range.
Range4System::Range4System(Contexts& contexts)
    : callers(contexts.game.GetGroup(
          M::AllOf({M::Animator, M::Enemy, M::Ranged, M::Range4}).AnyOf({M::Count, M::InRange}))) {}

void Range4System::Execute() {
  for (GameEntity* enemy : callers.All()) {
    if (!enemy->hasCount()) {
      if (!Casts::MayBegin(*enemy)) continue;
      Casts::Begin(*enemy, true);
      enemy->animator().value->SetTrigger("Attack");
      ShowCall(SaveLoadManager::Refs().eliteRange4Effect1VisualRef, enemy->position().value,
               enemy->view().gameObject->Rotation());
    } else if (Steps::Lasted(*enemy) > kCallStep) {
      // The cast has two waits of one second each: after the first the minions are called, after
      // the second the cast ends. The caller thus rests for a second before it is free again.
      if (enemy->count().value == kResting) {
        Casts::End(*enemy);
      } else {
        Call(*enemy);
        Steps::Next(*enemy, kResting);
      }
    }
  }
}
