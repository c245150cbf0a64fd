#pragma once
#include <memory>

#include "ecs/System.h"
#include "engine/core/Static.h"
#include "run/spells/Spell.h"

// Lets the objects that spells have sent out do what their `SpellObject` says: they appear when they are due, move, hit
// and end. It runs after all spells have cast.
class SentObjects final : public ecs::System {
 public:
  explicit SentObjects(Contexts& contexts) : contexts(contexts) {}
  void Execute() override;
  void TearDown() override { all->clear(); }

  static void Add(GameEntity& object, const SpellObject& kind);

  // Moves new objects before they are drawn or touch anything: otherwise a ring that swells would have its full size
  // for a frame, and hurt everybody inside. It must run after AddViewSystem.
  class FirstMoves;

 private:
  struct Sent {
    ecs::EntityRef<GameEntity> object;
    std::shared_ptr<const SpellObject> kind;
    bool isSeen = false;
  };
  using List = engine::FreeListVector<Sent>;

  void Walk(bool (SentObjects::*act)(Sent& sent) const) const;
  bool Act(Sent& sent) const;  // returns false when the object has nothing more to do
  bool Begin(Sent& sent) const;
  void Appear(GameEntity& object, const SpellObject& kind) const;
  void TellHit(GameEntity& object, const SpellObject& kind) const;
  void Live(Sent& sent) const;

  Contexts& contexts;
  static inline engine::Static<List> all;
};

class SentObjects::FirstMoves final : public ecs::System {
 public:
  explicit FirstMoves(Contexts& contexts) : objects(contexts) {}
  void Execute() override { objects.Walk(&SentObjects::Begin); }

 private:
  SentObjects objects;
};
