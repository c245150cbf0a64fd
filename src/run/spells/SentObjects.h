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

 private:
  struct Sent {
    ecs::EntityRef<GameEntity> object;
    std::shared_ptr<const SpellObject> kind;
    bool isSeen = false;
  };
  using List = engine::FreeListVector<Sent>;

  bool Act(Sent& sent) const;  // false once it has nothing more to do
  void Appear(GameEntity& object, const SpellObject& kind) const;
  void TellHit(GameEntity& object, const SpellObject& kind) const;
  void Live(Sent& sent) const;

  Contexts& contexts;
  static inline engine::Static<List> all;
};
