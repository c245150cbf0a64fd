#include "engine/physics/Contacts.h"

#include <utility>

#include "engine/core/Guard.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"

namespace engine {

uint64_t Contacts::KeyOf(const Collider& a, const Collider& b) {
  const auto [first, second] = std::minmax(a.serial, b.serial);
  return static_cast<uint64_t>(first) << 32 | second;
}

void Contacts::BeginStep() {
  step++;
  known = byAge.size();
}

bool Contacts::TouchedBefore(const Collider& a, const Collider& b) const {
  const auto found = pairs.find(KeyOf(a, b));
  return found != pairs.end() && found->second.lastStep + 1 >= step;
}

void Contacts::Note(Side& side, const Toucher& toucher) {
  side.layer = toucher.collider->Object().layer;
  if (side.body != toucher.body) side.body = toucher.body;
}

bool Contacts::Touch(const Toucher& first, const Toucher& second, bool isTrigger) {
  const bool inOrder = first.collider->serial < second.collider->serial;
  const Toucher &a = inOrder ? first : second, &b = inOrder ? second : first;
  const uint64_t key = KeyOf(*a.collider, *b.collider);
  const auto [place, isNew] = pairs.try_emplace(key);
  Pair& pair = place->second;
  if (isNew) {
    pair.a = {a.collider, &a.collider->Object(), nullptr, 0};
    pair.b = {b.collider, &b.collider->Object(), nullptr, 0};
    pair.key = key;
    pair.number = static_cast<uint32_t>(byAge.size());
    byAge.push_back(&pair);
  }
  Note(pair.a, a);
  Note(pair.b, b);
  pair.isTrigger = isTrigger;
  pair.lastStep = step;
  return isNew;
}

void Contacts::Report() {
  // A stable sort would take memory in each frame.
  std::sort(byAge.begin() + static_cast<ptrdiff_t>(known), byAge.end(), [](const Pair* a, const Pair* b) {
    return std::tie(a->moment, a->number) < std::tie(b->moment, b->number);
  });
  for (size_t i = 0; i < byAge.size(); i++) {
    Pair& pair = *byAge[i];
    if (pair.lastStep == step) {
      if (!IsUsable(pair)) continue;  // an earlier report switched one of the two off
      if (pair.entered && pair.wasTrigger != pair.isTrigger) TellEnd(pair);
      if (!std::exchange(pair.entered, true)) {
        pair.wasTrigger = pair.isTrigger;
        Tell(pair, &ContactHandler::OnTriggerEnter, &ContactHandler::OnCollisionEnter);
      }
      Tell(pair, &ContactHandler::OnTriggerStay, &ContactHandler::OnCollisionStay);
    } else if (pair.entered) {
      TellEnd(pair);
    }
  }
  std::erase_if(byAge, [this](const Pair* pair) { return pair->lastStep != step && pairs.erase(pair->key) > 0; });
}

// Handlers may have switched off or destroyed one of the two.
bool Contacts::IsUsable(const Pair& pair) {
  const auto isUsable = [](const Collider* collider) {
    return collider && collider->IsActiveAndEnabled() && !collider->IsDoomed();
  };
  return isUsable(pair.a.collider) && isUsable(pair.b.collider);
}

void Contacts::Tell(const Pair& pair, Hook ifTrigger, Hook ifSolid) {
  const Hook report = pair.isTrigger ? ifTrigger : ifSolid;
  TellSide(pair, pair.a, pair.b, report, false);
  TellSide(pair, pair.b, pair.a, report, false);
}

// As what began: a collider may have become a trigger meanwhile.
void Contacts::TellEnd(Pair& pair) {
  pair.entered = false;
  const Hook report = pair.wasTrigger ? &ContactHandler::OnTriggerExit : &ContactHandler::OnCollisionExit;
  TellSide(pair, pair.a, pair.b, report, true);
  TellSide(pair, pair.b, pair.a, report, true);
}

void Contacts::TellSide(const Pair& pair, const Side& own, const Side& other, Hook report, bool isOver) {
  if (!isOver && !IsUsable(pair)) return;
  const Contact contact{own.collider, other.collider, other.object, other.layer};
  SceneObject* object = own.object;
  if (object) TellObject(*object, contact, report);
  if (Body* body = own.body; body && &body->Object() != object) TellObject(body->Object(), contact, report);
}

void Contacts::TellObject(SceneObject& object, const Contact& contact, Hook report) {
  for (size_t i = 0; i < object.Components().size(); i++) {
    Component* component = object.Components()[i];
    ContactHandler* handler = CastTo<ContactHandler>::From(component);
    if (handler && component->IsActiveAndEnabled() && !component->IsDoomed()) {
      Guarded("contact", [&] { (handler->*report)(contact); });
    }
  }
}

}  // namespace engine
