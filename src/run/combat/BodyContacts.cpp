/*
 * Handles what the bodies of the hero and of enemies touch. For the hero it notes the spellbook,
 * kills him at the cage under one debuff, and reports enemies that press against him. For enemies
 * it moves a boss's charge on to its impact at a wall, and keeps track of the buff aura that an
 * enemy stands in.
 */
#include "run/combat/BodyContacts.h"

#include "player/skills/Buffs.h"
#include "run/bosses/Charge.h"
#include "run/combat/HealthSystems.h"
#include "run/combat/Layers.h"

using engine::Contact;

namespace {

// A boss's charge may meet an arena's wall first: an arena may be narrower than the cage in it.
bool IsWall(const Contact& contact) { return contact.layer == Layers::Cage || contact.layer == Layers::Arena; }

}  // namespace

COMPONENT(PlayerGO);
COMPONENT(EnemyGO);

void PlayerGO::OnCollisionEnter(const Contact& contact) {
  GameEntity& hero = *Own();
  if (contact.layer == Layers::Spellbook) hero.isSpellbookTouched(true);
  const bool isDeadly = contact.layer == Layers::Cage && Game().gameplayDebuff().value == GameplayDebuff::NoEscape;
  if (isDeadly) StrikeDown(hero, "ingame_floating_noEscape");
}

void PlayerGO::OnCollisionStay(const Contact& contact) {
  const int layer = contact.layer;
  if (layer == Layers::Boxes || layer == Layers::Pickups || layer == Layers::Cage || layer == Layers::Spellbook) return;
  // The mere presence of the last attack time blocks further hits, however old it is. It sits on
  // the enemy, so several enemies can hurt the hero in the same frame.
  const auto other = Other(contact);
  if (!other || other->hasLastAttackTime()) return;  // the enemy has just hurt the hero
  Report(&GameEntity::isCollisionStay, &GameEntity::isEnemyTrigger, Own(), other);
  other->AddLastAttackTime(Now());
}

void EnemyGO::OnCollisionEnter(const Contact& contact) {
  if (IsWall(contact)) EndCharge(false);
}

// A boss that already touches the wall as its charge begins gets no `OnCollisionEnter`.
void EnemyGO::OnCollisionStay(const Contact& contact) {
  // Restricted to the dashing step, since otherwise a boss that stands at a wall would go to the
  // impact before it has dashed.
  if (IsWall(contact)) EndCharge(true);
}

void EnemyGO::EndCharge(bool onlyDashing) const {
  const auto boss = Own();
  if (!boss || !boss->isBoss()) return;
  using M = GameMatcher;
  // Charges are entities of their own, so the boss's charge is found by the id it links to.
  for (GameEntity* charge :
       Game().GetGroup(M::AllOf({M::EnemyCharge, M::Count, M::StartTime, M::LinkedEntity})).All()) {
    if (charge->linkedEntity().id != boss->id().value) continue;
    // A charge already in its impact is skipped, or continued contact with the wall would restart
    // the impact's time again and again.
    if (charge->count().value == ChargeStep::Impact || (onlyDashing && charge->count().value != ChargeStep::Dashing))
      continue;
    charge->ReplaceCount(ChargeStep::Impact);
    charge->ReplaceStartTime(Now());
  }
}

void EnemyGO::OnTriggerEnter(const Contact& contact) {
  if (contact.layer != Layers::BuffAuras) return;
  const auto own = Own();
  const auto aura = Other(contact);
  // Stores the id that the aura links to, not the aura's own; entering another aura replaces it.
  if (own && !own->isMelee2() && aura) own->ReplaceEnemyBuffed(aura->linkedEntity().id);
}

void EnemyGO::OnTriggerExit(const Contact& contact) {
  const auto own = contact.layer == Layers::BuffAuras ? Own() : nullptr;
  if (own && !own->isMelee2() && own->hasEnemyBuffed()) own->RemoveEnemyBuffed();
}
