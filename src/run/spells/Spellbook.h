#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "run/spells/CastingSystem.h"

// The spellbook is the skill's own entity: it hangs on a chain from the hero's hand and circles around him, faster when
// he walks in curves. Its body in assets/run/physics sets the distance. With the perk for it the book now and then
// flies to the hero, through him and on: on a taut chain they would never touch.

namespace Forms {
CastingSystem::Form Spellbook();  // nobody casts it: this says how the book hits
}

class SpellbookSystem final : public ecs::System {
 public:
  explicit SpellbookSystem(Contexts& contexts);
  void Execute() override;

 private:
  bool ComesHome() const;

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> books;
};

// With the same perk the book sends a wave through the hero, and on, when it touches him.
class SpellbookReactiveSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit SpellbookReactiveSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.isPlayer(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  void SendPulse(const GameEntity& hero) const;

  Contexts& contexts;
  ecs::GroupOf<GameEntity> books;
};
