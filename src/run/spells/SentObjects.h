#pragma once
#include <memory>

#include "ecs/System.h"
#include "engine/core/Static.h"
#include "run/spells/Spell.h"

// What spells have sent out does here what its `SpellObject` says: it appears when it is due, moves, hits and ends. It
// acts after all spells have cast.
class SentObjects final : public ecs::System {
 public:
  explicit SentObjects(Contexts& contexts) : contexts(contexts) {}
  void Execute() override;
  void TearDown() override { all->clear(); }

  static void Add(GameEntity& object, const SpellObject& kind);

  // Whatever has just got its look and its body moves before it is drawn or meets anybody. Else a ring that swells
  // would be there in its full size for a frame, and hurt all within. Has its place after the look's system.
  class FirstMoves;

 private:
  struct Sent {
    ecs::EntityRef<GameEntity> object;
    std::shared_ptr<const SpellObject> kind;
    bool isSeen = false;
  };
  using List = engine::FreeListVector<Sent>;

  void Walk(bool (SentObjects::*act)(Sent& sent) const) const;
  bool Act(Sent& sent) const;  // false once it has nothing more to do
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
