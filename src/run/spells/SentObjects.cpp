#include "run/spells/SentObjects.h"

#include "engine/core/Error.h"
#include "engine/core/Guard.h"

namespace {

bool IsThere(const GameEntity& object, const SpellObject& kind) {
  return object.hasView() && (!kind.hasBody || object.hasPhysicsGO());
}

}  // namespace

void SentObjects::Add(GameEntity& object, const SpellObject& kind) {
  all->push_back({&object, std::allocate_shared<SpellObject>(engine::FreeListAllocator<SpellObject>(), kind)});
}

void SentObjects::Execute() { Walk(&SentObjects::Act); }

void SentObjects::Walk(bool (SentObjects::*act)(Sent& sent) const) const {
  List present;
  std::swap(present, *all);  // objects that are sent out meanwhile begin later
  std::erase_if(present, [&](Sent& sent) { return !(this->*act)(sent); });
  present.insert(present.end(), all->begin(), all->end());
  std::swap(present, *all);
}

bool SentObjects::Act(Sent& sent) const {
  if (!sent.object) return false;
  GameEntity& object = *sent.object;
  const SpellObject& kind = *sent.kind;
  if (!object.hasPrefab()) {
    const bool isDue = object.lastActiveTime().value < contexts.gameState.time().value;
    if (isDue && !object.gettingDestroyed()) Appear(object, kind);
    return !object.gettingDestroyed();
  }
  if (kind.onHit && object.hasHitEntity()) TellHit(object, kind);
  Live(sent);
  if (!object.gettingDestroyed()) return kind.onSeen || kind.move || kind.onHit || kind.onEnd;
  if (kind.onEnd) engine::Guarded(*this, "onEnd", [&] { kind.onEnd(object); });
  return false;
}

// Objects without a body hurt by their first move, which must come before damage is dealt out: they can't begin here.
bool SentObjects::Begin(Sent& sent) const {
  return sent.isSeen || !sent.object || !sent.kind->hasBody || !IsThere(*sent.object, *sent.kind) || Act(sent);
}

// A faulty object isn't tried again: it would fill the log.
void SentObjects::Appear(GameEntity& object, const SpellObject& kind) const {
  bool isReady = false, waits = false;
  engine::Guarded(*this, "appear", [&] {
    if (kind.appear && !kind.appear(object)) {
      waits = kind.waits;
      return;
    }
    if (!object.hasPosition()) throw engine::Error("an object of a spell is due and nobody has given it a place");
    Spell::Of(object).Show(object, kind);
    isReady = true;
  });
  if (!isReady && !waits) object.gettingDestroyed(true);
}

void SentObjects::TellHit(GameEntity& object, const SpellObject& kind) const {
  const auto enemy = GetEntityWithId(contexts.game, object.hitEntity().id);
  object.RemoveHitEntity();
  if (enemy) engine::Guarded(*this, "onHit", [&] { kind.onHit(object, *enemy); });
}

void SentObjects::Live(Sent& sent) const {
  GameEntity& object = *sent.object;
  const SpellObject& kind = *sent.kind;
  if (!IsThere(object, kind)) return;
  if (!std::exchange(sent.isSeen, true) && kind.onSeen) {  // on a slow device the object may be over already
    engine::Guarded(*this, "onSeen", [&] { kind.onSeen(object); });
  }
  if (kind.move && !object.gettingDestroyed()) engine::Guarded(*this, "move", [&] { kind.move(object); });
}
