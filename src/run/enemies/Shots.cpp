/*
 * Turns an EnemyShot description into a flying entity and works out which way shots go. Single
 * shots and rings both end in Shoot, which puts the hazard and gives it size, speed, way and, if
 * wanted, a limited time. Lead and Jittered create nothing: they return vectors for a caller to
 * use before it shoots.
 */
#include "run/enemies/Shots.h"

#include "engine/core/Random.h"
#include "run/enemies/Hazards.h"

using engine::Random;
using engine::Vec3;

namespace {

constexpr float kOutOfShooter = 0.3f;  // a shot begins that far from its shooter, beside the shot's own size

Vec3 AnyWay(float most) { return {Random::Range(-most, most), Random::Range(-most, most), 0}; }

}  // namespace

GameEntity& Shots::Shoot(const EnemyShot& shot, Vec3 place, Vec3 way) {
  GameEntity& e =
      Hazards::Put(shot.look, shot.bounces ? &IngameAssetRefs::bouncerPhysicsObjectRef : shot.body, place, shot.damage);
  e.isRanged(true);
  e.isBouncer(shot.bounces);
  e.isPermanent(shot.bounces);
  if (shot.mark) shot.mark(e);
  e.AddSize(shot.size);
  e.AddSpeed(Random::Range(shot.speed.x, shot.speed.y));
  e.AddDirection(way);
  if (shot.seconds > 0) {
    e.AddDuration(shot.seconds);
    e.ReplaceLastActiveTime(Contexts::sharedInstance().gameState.time().value);
  }
  return e;
}

void Shots::ShootRing(const EnemyShot& shot, Vec3 centre, float number, float opening, float away) {
  if (number <= 0) return;
  const Vec3 first = engine::Normalized(AnyWay(1));
  for (int i = 0; static_cast<float>(i) < number; i++) {
    // With number 2.5 and no opening, shots go at 0, 144 and 288 degrees from the first, which
    // leaves a gap of 72.
    const Vec3 way = engine::RotateAround(first, Vec3(0), static_cast<float>(i) * (360 - opening) / number);
    away > 0 ? Shoot(shot, centre + way * away, -way) : Shoot(shot, centre + way * (shot.size + kOutOfShooter), way);
  }
}

Vec3 Shots::Lead(const GameEntity& shooter, float shotSpeed) {
  const auto hero = Contexts::sharedInstance().game.playerEntity();
  if (!hero->hasDirection() || shotSpeed <= 0) return Vec3(0);
  // The length of the shooter's direction counts as the distance: hero speed 3, length 10 and shot
  // speed 6 give 5 units ahead.
  return hero->direction().value * (hero->speed().value * glm::length(shooter.direction().value) / shotSpeed);
}

Vec3 Shots::Jittered(Vec3 way, float most) { return engine::Normalized(way + AnyWay(most)); }
