/*
 * Declares functions that each return the description of one evolved spell, and turns each into a
 * system type by giving its address to the Casting template. The function is a template argument,
 * so the choice is made at compile time and no two spells share a system type. A separate reactive
 * system handles the aura that accompanies one of them.
 */
#pragma once
#include "ecs/System.h"
#include "run/spells/CastingSystem.h"

// Evolved spells that strike places, or open around the hero.

namespace Forms {

CastingSystem::Form BurningBlast();
CastingSystem::Form ColdBlast();
CastingSystem::Form ConeOfFire();
CastingSystem::Form CircleOfFireballs();
CastingSystem::Form LightningCircle();
CastingSystem::Form Meteorage();
CastingSystem::Form FrostBeam();
CastingSystem::Form Lightsicle();

}  // namespace Forms

using BurningBlastSystem = Casting<&Forms::BurningBlast>;
using ColdBlastSystem = Casting<&Forms::ColdBlast>;
using ConeOfFireActivationSystem = Casting<&Forms::ConeOfFire>;
using CircleOfFireballsActivationSystem = Casting<&Forms::CircleOfFireballs>;
using LightningCircleActivationSystem = Casting<&Forms::LightningCircle>;
using MeteorageActivationSystem = Casting<&Forms::Meteorage>;
using FrostBeamSystem = Casting<&Forms::FrostBeam>;
using LightsicleActivationSystem = Casting<&Forms::Lightsicle>;

// The hero's own aura goes on beside Lightsicle, weaker than before.
class LightsicleReactiveSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit LightsicleReactiveSystem(Contexts& contexts);
  // Entities without the evolve flag never reach React.
  bool Filter(GameEntity& entity) const override { return entity.isEvolveSkill(); }
  void React(const std::vector<GameEntity*>& evolved) override;

 private:
  // Held by reference, so the contexts must outlive this system.
  Contexts& contexts;
};
