#include "run/combat/EnemyHitSystem.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "player/config/GameSettings.h"
#include "player/skills/Buffs.h"
#include "run/combat/HealthSystems.h"
#include "run/combat/HeroPerks.h"
#include "run/world/Effects.h"

using engine::Vec2;
using engine::Vec3;
using M = GameMatcher;

namespace {

using E = GameEntity;

constexpr float kHeadOn = 0.5f;    // how much two directions may differ from opposite ones
constexpr double kKeptOff = 0.05;  // part of each hit that this armour keeps off
constexpr float kPush = 10, kTornadoSpeed = 13;

// Hazards and auras hurt the hero once in so many seconds, however many of the same kind he touches. An attacker that
// isn't listed here has a pause of its own.
struct Area {
  ecs::Component<E> attack, immunity;
  void (E::*mark)(float removeTime);
  float seconds;
};
const Area kAreas[] = {{M::EnemyLaser, M::EnemyLaserImmunity, &E::ReplaceEnemyLaserImmunity, 0.2f},
                       {M::EnemyMovingZones, M::EnemyMovingZonesImmunity, &E::ReplaceEnemyMovingZonesImmunity, 0.3f},
                       {M::EnemyOrbs, M::EnemyOrbsImmunity, &E::ReplaceEnemyOrbsImmunity, 0.2f},
                       {M::EnemyAura, M::EnemyAuraImmunity, &E::ReplaceEnemyAuraImmunity, 0.2f},
                       {M::EnemyPoisonZone, M::EnemyPoisonZoneImmunity, &E::ReplaceEnemyPoisonZoneImmunity, 0.2f},
                       {M::EnemyRangeLaser, M::EnemyRangeLaserImmunity, &E::ReplaceEnemyRangeLaserImmunity, 0.2f}};

bool IsSpared(E& hero, E& attacker, float now) {
  for (const Area& area : kAreas) {
    if (!attacker.HasComponent(area.attack.index)) continue;
    if (hero.HasComponent(area.immunity.index)) return true;
    (hero.*area.mark)(now + area.seconds);
    return false;
  }
  if (attacker.hasLastAttackTime()) return true;
  attacker.AddLastAttackTime(now - engine::Time::Delta());  // the time of the contact: last frame
  return false;
}

E& Throw(GameContext& game, const char* look, const engine::AssetRef& body, Vec3 place, Vec3 direction, float speed,
         double damage) {
  E& shot = *game.CreateEntity();
  shot.isProjectile(true);
  shot.AddSpeed(speed);
  shot.AddPosition(place);
  shot.AddPrefab(look);
  shot.AddKnockback(0, 0);
  shot.AddPhysicsPrefab(body);
  shot.AddDamage(damage);
  shot.AddDirection(direction);
  return shot;
}

// An enemy that was called or rises may appear right where the hero stands: it can't hurt him until it has grown.
bool IsArriving(const E& enemy) { return enemy.isCasting() && (enemy.isSpawnScaling() || enemy.hasScaleTween()); }

void Explode(E& runner) {
  runner.gettingDestroyed(true);
  if (!runner.hasView()) return;
  runner.isInstant(true);  // the runner's body vanishes at once: it has exploded
  static const std::string kLook = "Runner3Explosion";
  Effects::ShowNamed(kLook, runner.position().value);
}

}  // namespace

EnemyHitSystem::EnemyHitSystem(Contexts& contexts)
    : ContactSystem(
          contexts,
          M::AllOf({M::EnemyTrigger, M::PhysicInfo}).AnyOf({M::CollisionStay, M::TriggerEnter, M::TriggerStay})) {}

void EnemyHitSystem::Hit(GameEntity& hero, GameEntity& attacker, const GameEntity& contact) {
  if (!attacker.hasDamage()) return;  // shrines and the like touch the hero without hurting him
  double damage = 0;
  if (contact.isCollisionStay()) {
    if (IsArriving(attacker)) return;
    damage = Body(attacker);
    if (KillsAtOnce(hero, attacker)) return;
  } else if (contact.isTriggerStay()) {
    if (IsSpared(hero, attacker, state.time().value)) return;
    damage = attacker.damage().value;
  } else if (attacker.isProjectile()) {
    if (Reflects(hero, attacker)) return;
    damage = Shot(hero, attacker);
  }
  if (attacker.isSwarm() && attacker.hasEnemyData() && damage > 0 && !MaySting()) return;
  if (game.hasZadaNoHitBuff()) ZadaStacks::SetNoHit(game, 0, state.time().value + ZadaStacks::kNoHitPause);
  if (damage > 0) OnHurt->RaiseSafely("a blow", attacker, damage);
  if (damage > 0) Hits::AddDamage(hero, Answer(hero, damage), false);
}

// ---- How much a touch hurts

// In some runs the boss kills the hero by a touch. Its company doesn't: it appears beside the boss, on the hero's side,
// and soon fills the cage, so that nobody would live for ten seconds.
bool EnemyHitSystem::KillsAtOnce(GameEntity& hero, const GameEntity& attacker) const {
  if (!attacker.isBoss() || attacker.isRanged()) return false;
  if (!game.hasGameplayDebuff() || game.gameplayDebuff().value != GameplayDebuff::OneShot) return false;
  StrikeDown(hero, "ingame_floating_oneShot");
  return true;
}

// A flock of thirty flying right through the hero would kill him: only one of them stings in each `kSting`.
bool EnemyHitSystem::MaySting() {
  const float now = state.time().value;
  if (now < lastSting + kSting) return false;
  lastSting = now;
  return true;
}

double EnemyHitSystem::Body(GameEntity& attacker) const {
  if (attacker.isRanged() || attacker.isFrozen()) return 0;
  if (attacker.isRunner3()) Explode(attacker);
  const bool isWeakened = game.hasGlove4_2() && (attacker.isBoss() || attacker.isElite());
  return attacker.damage().value * (isWeakened ? 0.7 : 1);
}

double EnemyHitSystem::Shot(const GameEntity& hero, GameEntity& shot) const {
  if (shot.isRanged()) shot.gettingDestroyed(true);
  if (game.hasBoot1_1() && hero.dodge().value + 0.15f > engine::Random::Value()) {
    game.CreateEntity()->isDodged(true);
    return 0;
  }
  const double deflected = game.hasTalentDeflect() ? game.talentDeflect().value / 100 : 0;
  return shot.damage().value * (1 - deflected);
}

// With this perk a hero who runs right into a shot throws it back.
bool EnemyHitSystem::Reflects(const GameEntity& hero, GameEntity& shot) const {
  if (!game.hasBoot1_2() || !hero.hasDirection() || !shot.hasDirection()) return false;
  if (glm::length(hero.direction().value + shot.direction().value) >= kHeadOn) return false;
  shot.gettingDestroyed(true);
  Throw(game, "ReflectedProjectile", SaveLoadManager::Refs().ingameAssetRefs.reflectedProjectilePhysicsObjectRef,
        shot.position().value, hero.direction().value, shot.speed().value, shot.damage().value * 100);
  return true;
}

// ---- How the hero's gear answers

// Returns what the armour lets through.
double EnemyHitSystem::Answer(const GameEntity& hero, double damage) const {
  const auto closest = game.closestEnemyEntity();
  if (closest && game.hasGlove3_1()) PushBack(hero, *closest);
  if (!game.hasArmor2_1()) return damage;
  const double keptOff = kKeptOff * damage;
  if (closest && game.hasArmor2_2()) Hits::AddDamage(*closest, keptOff * 100, false);
  return damage - keptOff;
}

void EnemyHitSystem::PushBack(const GameEntity& hero, GameEntity& closest) const {
  const Vec3 place = hero.position().value;
  const Vec2 way = Vec2(engine::Normalized(closest.position().value - place));
  if (closest.isEnemy()) Hits::Push(closest, way * kPush);  // only enemies can be pushed, boxes can't
  if (!game.hasGlove3_2()) return;
  E& tornado = Throw(game, "RotatableTornado", SaveLoadManager::Refs().ingameAssetRefs.tornadoPhysicsObjectRef, place,
                     Vec3(way, 0), kTornadoSpeed, hero.damageMultiplier().value * 10);
  tornado.isFrostbolt(true);
  tornado.AddImpact(nullptr, Hits::KeepForce);
  tornado.AddSparks("HitFrost");
  tornado.AddSize(1);
}
