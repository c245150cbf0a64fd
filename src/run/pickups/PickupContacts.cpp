#include "run/pickups/PickupContacts.h"

#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "run/combat/Layers.h"

using engine::Contact;

COMPONENT(XPGO);
COMPONENT(ChestGO);
COMPONENT(ContainerGO);
COMPONENT(StayContainerGO);

void XPGO::OnTriggerEnter(const Contact& contact) {
  const auto own = Own();
  if (!own) return;
  own->gettingPulled(true);
  contact.own->SetEnabled(false);
}

void ChestGO::OnCollisionEnter(const Contact& contact) {
  const auto own = contact.layer == Layers::Hero ? Own() : nullptr;
  if (!own) return;
  own->gettingPulled(true);
  contact.own->SetEnabled(false);
  if (own->hasRigidbody()) own->RemoveRigidbody();  // the chest's body ends below: nobody may find it any more
  if (auto* body = Get<engine::Body>()) body->Destroy();
}

void ContainerGO::OnTriggerEnter(const Contact&) {
  if (const auto own = Own()) own->gettingDestroyed(true);
}

void StayContainerGO::OnTriggerEnter(const Contact&) {
  if (const auto own = Own()) own->isCallingBoss(true);
}

void StayContainerGO::OnTriggerExit(const Contact&) {
  const auto own = Own();
  if (own && !own->gettingDestroyed()) own->isCallingBoss(false);
}
