#pragma once
#include "ecs/System.h"
#include "run/spells/CastingSystem.h"

// Evolved spells that wait for somebody to offer them: no run has them among its skills (`AllSkills`), and they have no
// looks yet.

namespace Forms {

CastingSystem::Form Chainsicles();
CastingSystem::Form ShieldBlast();

}  // namespace Forms

using ChainsiclesActivationSystem = Casting<&Forms::Chainsicles>;
using ShieldBlastActivationSystem = Casting<&Forms::ShieldBlast>;

// What breaks the hero's shield is answered with blasts to four sides. The next shield comes a cooldown later.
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
