#include "run/world/Cleanups.h"

#include "ecs/Contexts.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "run/state/RunKind.h"
#include "run/world/Again.h"

namespace {

struct State {
  GameMatcher::Of matcher;
  void (*clean)(GameEntity& entity, float now);
};

// For components with a `removeTime`.
template <auto kGet, auto kRemove, float kGrace = 0.0f>
void EndInTime(GameEntity& entity, float now) {
  if (Immunity::IsOver((entity.*kGet)().removeTime, kGrace, now)) (entity.*kRemove)();
}

// Lets an enemy that touches the hero hurt him again: physics reports the contact anew later in this frame.
void EndLastAttack(GameEntity& entity, float now) {
  if (now + 0.5f * engine::Time::Delta() >= entity.lastAttackTime().value + 0.2f) entity.RemoveLastAttackTime();
}

void EndKnockback(GameEntity& entity, float) {
  if (entity.knockback().xValue != 0 || entity.knockback().yValue != 0) return;
  entity.RemoveKnockback();
  entity.RemoveMagnitude();
  // The boss of a boss rush stays heavy: its company appears inside it, and would throw a light one to the ring.
  const bool staysHeavy = entity.isBoss() && RunKind::Current().IsBossRush();
  entity.rigidbody().value->mass = staysHeavy ? entity.mass().value : 1;
}

void EndSpawnAnimation(GameEntity& entity, float) {  // the entity's view has begun to fly by now
  entity.RemoveSpawnAnimation();
  if (entity.hasCollider()) entity.collider().value->SetEnabled(true);
}

using E = GameEntity;
using M = GameMatcher;

const State kStates[] = {
    {M::AllOf({M::OutOfSight, M::Projectile}).NoneOf({M::Duration}), [](E& e, float) { e.gettingDestroyed(true); }},
    {M::AllOf({M::Duration, M::Projectile}),
     [](E& e, float now) {
       if (now > e.lastActiveTime().value + e.duration().value) e.gettingDestroyed(true);
     }},
    {M::Damaged, [](E& e, float) { e.RemoveDamaged(); }},
    {M::Slowed,
     [](E& e, float now) {
       if (now > e.slowed().endTime) e.RemoveSlowed();
     }},
    {M::AllOf({M::Rigidbody, M::Knockback, M::Magnitude}), &EndKnockback},
    {M::Emission.NoneOf({M::OutOfSight}),
     [](E& e, float) {
       if (e.emission().value <= 0) e.RemoveEmission();
     }},
    {M::LastAttackTime, &EndLastAttack},
    {M::SpawnAnimation, &EndSpawnAnimation},
    {M::Invulnerable,
     [](E& e, float now) {
       if (now > e.invulnerable().startTime + e.invulnerable().duration) e.RemoveInvulnerable();
     }},
    {M::XpAudioCooldown,
     [](E& e, float now) {
       if (now >= e.xpAudioCooldown().removeTime) e.gettingDestroyed(true);
     }},

    {M::DragonRoarCooldown, &EndInTime<&E::dragonRoarCooldown, &E::RemoveDragonRoarCooldown, 0.2f>},
    {M::OrbsOfDestructionImmunity,
     &EndInTime<&E::orbsOfDestructionImmunity, &E::RemoveOrbsOfDestructionImmunity, 0.2f>},

    // The hero's immunity to what has just hit him.
    {M::EnemyAuraImmunity, &EndInTime<&E::enemyAuraImmunity, &E::RemoveEnemyAuraImmunity>},
    {M::EnemyLaserImmunity, &EndInTime<&E::enemyLaserImmunity, &E::RemoveEnemyLaserImmunity>},
    {M::EnemyMovingZonesImmunity, &EndInTime<&E::enemyMovingZonesImmunity, &E::RemoveEnemyMovingZonesImmunity>},
    {M::EnemyOrbsImmunity, &EndInTime<&E::enemyOrbsImmunity, &E::RemoveEnemyOrbsImmunity>},
    {M::EnemyPoisonZoneImmunity, &EndInTime<&E::enemyPoisonZoneImmunity, &E::RemoveEnemyPoisonZoneImmunity>},
    {M::EnemyRangeLaserImmunity, &EndInTime<&E::enemyRangeLaserImmunity, &E::RemoveEnemyRangeLaserImmunity>},
};

class StateCleanupSystem final : public ecs::System {
 public:
  StateCleanupSystem(Contexts& contexts, const State& state)
      : gameState(contexts.gameState), group(contexts.game.GetGroup(state.matcher)), clean(state.clean) {}
  void Cleanup() override {
    if (group.Count() == 0) return;
    const float now = gameState.time().value;
    for (GameEntity* entity : group.All()) clean(*entity, now);
  }

 private:
  GameStateContext& gameState;
  ecs::GroupOf<GameEntity> group;
  void (*clean)(GameEntity& entity, float now);
};

}  // namespace

// The next hit comes in the next frame, so this ends in the frame nearest to the right time. Otherwise attacks would be
// weaker on slow devices.
bool Immunity::IsOver(float hit, float seconds, float now) {
  return now + 1.5f * engine::Time::Delta() >= hit + seconds;
}

StateCleanupSystems::StateCleanupSystems(Contexts& contexts) {
  for (const State& state : kStates) Add<StateCleanupSystem>(contexts, state);
  for (const Again* each = Again::all; each; each = each->next) {
    const Immunity& immunity = each->immunity;
    if (immunity.isTimed) Add<StateCleanupSystem>(contexts, State{immunity.component, immunity.end});
  }
}
