/*
 * Turns physics contacts of attacks into flags and reports for other systems. The hero's attacks
 * filter contacts by layer, time or distance and report the rest with the entity that was touched.
 * Enemies' attacks also deal with the boss cage: they bounce off it, or end there to be split.
 * Apart from those bounces and endings, nothing here applies a hit itself.
 */
#include "run/combat/AttackContacts.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/physics/Collider.h"
#include "run/combat/Layers.h"
#include "run/state/RunKind.h"

using engine::Contact;
using engine::Vec3;

COMPONENT(ProjectileGO);
COMPONENT(TriggerStayGO);
COMPONENT(TriggerStayGOBoth);
COMPONENT(FireCircleTriggerStayGO);
COMPONENT(EnemyProjectileGO);
COMPONENT(EnemyTriggerStayGO);

namespace {

using E = GameEntity;

constexpr float kRim = 0.9f;    // hits begin at that part of a fire circle's radius
constexpr float kFlash = 0.1f;  // seconds that a strike or an explosion lasts

// Sends an attack back into the cage. One that flies inwards already keeps its way: in a corner it touches two walls.
void Reflect(E& attack, const Contact& wall) {
  const auto cage = Contexts::sharedInstance().game.bossCageEntity();
  const bool isBossRush = RunKind::Current().IsBossRush();
  // The way inwards runs from the wall piece to the middle of the cage, or from the attack itself
  // in a boss rush or without a wall object.
  const Vec3 place = isBossRush || !wall.object ? attack.position().value : wall.object->Position();
  const Vec3 inward = engine::Normalized(cage->position().value - place);
  const Vec3 way = attack.direction().value;
  const float depth = glm::dot(way, inward);
  // A negative depth means that the attack flies outwards, and only that part of its way is turned
  // round. With inward (0, -1) and way (0.6, 0.8) the depth is -0.8 and the new way (0.6, -0.8).
  if (depth < 0) attack.ReplaceDirection(way - 2 * depth * inward);
}

}  // namespace

// Set on enabling, so an object that is switched off and on again starts its time anew.
void ProjectileGO::OnEnable() { begin = Now(); }

void ProjectileGO::OnTriggerEnter(const Contact& contact) {
  if (contact.layer == Layers::Boxes) return;
  const auto own = isChild ? Of(*Object().Parent()) : Own();
  const bool isFlash = own && own->hasDuration() && own->duration().value <= kFlash;
  // Half a frame is added to round to the nearest frame. At 60 frames a second, contacts at 0,
  // 0.017 and 0.033 seconds count, and one at 0.05 doesn't.
  if (isFlash && Now() + engine::Time::Delta() / 2 >= begin + kFlash / 2) return;
  Report(&E::isTriggerEnter, &E::isProjectile, Other(contact), own);
}

void TriggerStayGO::OnTriggerStay(const Contact& contact) {
  if (contact.layer == Layers::Boxes) return;
  Report(&E::isTriggerStay, &E::isProjectile, Other(contact), isChild ? Of(*Object().Parent()) : Own());
}

void TriggerStayGOBoth::OnTriggerStay(const Contact& contact) {
  if (contact.layer == Layers::Boxes) return;
  Flag kind = &E::isTriggerStay;
  if (contact.layer == Layers::Hero) kind = &E::isTriggerStayPlayer;
  Report(kind, &E::isProjectile, Other(contact), Own());
}

void FireCircleTriggerStayGO::OnTriggerStay(const Contact& contact) {
  if (contact.layer == Layers::Boxes || !contact.object) return;
  // The x scale stands for both axes, so the circle must be scaled evenly. With a radius of 5,
  // objects whose middle is nearer than 4.5 are left out.
  const float radius = Need<engine::CircleCollider>()->radius * Object().LocalScale().x;
  if (glm::distance(contact.object->Position(), Object().Position()) < kRim * radius) return;
  Report(&E::isTriggerStay, &E::isProjectile, Other(contact), Own());
}

void EnemyProjectileGO::OnTriggerEnter(const Contact& contact) {
  const auto own = Own();
  if (contact.layer == Layers::Boxes || !own) return;
  const bool atCage = contact.layer == Layers::Cage;
  if (own->isEnemySplittingProjectiles() && atCage) {
    // The shot is turned inwards even as it ends, because its pieces fan out around its direction.
    if (own->canSplit()) own->gettingDestroyed(true);
    Reflect(*own, contact);
  } else if (own->isBouncer() && atCage) {
    Reflect(*own, contact);
    own->isBounced(true);
  } else if (own->isBouncer() && contact.layer == Layers::BossShields) {
    // A bouncer passes through the boss's shields until it has bounced off the cage once; after
    // that they end it.
    if (own->isBounced()) own->gettingDestroyed(true);
  } else {
    // Having met something other than the cage, the shot must not split when it ends.
    own->canSplit(false);
    Report(&E::isTriggerEnter, &E::isEnemyTrigger, Other(contact), own);
  }
}

void EnemyTriggerStayGO::OnTriggerEnter(const Contact& contact) {
  if (contact.layer != Layers::Cage || !Game().isBossCage()) return;
  const auto own = Own();
  if (own && own->isEnemyMovingZones()) Reflect(*own, contact);
}

void EnemyTriggerStayGO::OnTriggerStay(const Contact& contact) {
  // The cage is left out here because moving zones deal with it on entering, where they bounce.
  if (contact.layer == Layers::Boxes || contact.layer == Layers::Pickups || contact.layer == Layers::Cage) return;
  Report(&E::isTriggerStay, &E::isEnemyTrigger, Other(contact), Own());
}
