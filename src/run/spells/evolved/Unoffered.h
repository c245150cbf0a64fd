#pragma once
#include "ecs/System.h"
#include "run/spells/CastingSystem.h"

// Evolved spells that no run offers yet: they aren't among its skills (`AllSkills`), and have no
// looks.

namespace Forms {

CastingSystem::Form Chainsicles();
CastingSystem::Form ShieldBlast();

}  // namespace Forms

using ChainsiclesActivationSystem = Casting<&Forms::Chainsicles>;
using ShieldBlastActivationSystem = Casting<&Forms::ShieldBlast>;

// When the hero's shield breaks, it sends blasts to four sides. The next shield comes a cooldown later.
class ShieldBlastBreakSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit ShieldBlastBreakSystem(Contexts& contexts);
  bool Filter(GameEntity& hero) const override { return !hero.hasShield(); }
  void React(const std::vector<GameEntity*>&) override;

 private:
  void Blast(const Spell& spell) const;

  GameStateContext& state;
  ecs::GroupOf<GameEntity> spells, shields;
};
