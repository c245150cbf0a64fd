#pragma once
#include "run/spells/CastingSystem.h"

// The spells that cast by their cooldown. Each is a form and a line here, and has its place in flow/RootSystems.cpp.

namespace Forms {

CastingSystem::Form Frostbolt();
CastingSystem::Form Fireball();
CastingSystem::Form LightningBolt();
CastingSystem::Form LightningStrike();
CastingSystem::Form Tornado();
CastingSystem::Form FrostNova();
CastingSystem::Form ArcaneBlast();

}  // namespace Forms

using FrostboltActivationSystem = Casting<&Forms::Frostbolt>;
using FireballActivationSystem = Casting<&Forms::Fireball>;
using LightningBoltActivationSystem = Casting<&Forms::LightningBolt>;
using LightningStrikeActivationSystem = Casting<&Forms::LightningStrike>;
using TornadoActivationSystem = Casting<&Forms::Tornado>;
using FrostNovaActivationSystem = Casting<&Forms::FrostNova>;
using ArcaneBlastActivationSystem = Casting<&Forms::ArcaneBlast>;

// Where a fireball ends it explodes, also one of an evolved spell, unless it has no force left.
class FireballExplosionSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit FireballExplosionSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return entity.isFireball() && entity.gettingDestroyed() && entity.damage().value > 0;
  }
  void React(const std::vector<GameEntity*>& ended) override;
};
