#pragma once
#include "run/spells/CastingSystem.h"

// The spells that cast by their cooldown. Each has a form and a line here, and a place in flow/RootSystems.cpp.

namespace Forms {

CastingSystem::Form Frostbolt();
CastingSystem::Form Fireball();
CastingSystem::Form LightningBolt();
CastingSystem::Form LightningStrike();
CastingSystem::Form Tornado();
CastingSystem::Form FrostNova();
CastingSystem::Form ArcaneBlast();
CastingSystem::Form FireCircle();
CastingSystem::Form ConeOfCold();
CastingSystem::Form FieryBoots();
CastingSystem::Form ChainLightning();
CastingSystem::Form ChannelLightning();
CastingSystem::Form FireBreath();
CastingSystem::Form ArcaneBeam();
CastingSystem::Form FrostOrbs();
CastingSystem::Form ArcaneDisc();
CastingSystem::Form FrostShield();
CastingSystem::Form IcicleRain();
CastingSystem::Form Meteor();
CastingSystem::Form ArcaneBarrage();

}  // namespace Forms

using FrostboltActivationSystem = Casting<&Forms::Frostbolt>;
using FireballActivationSystem = Casting<&Forms::Fireball>;
using LightningBoltActivationSystem = Casting<&Forms::LightningBolt>;
using LightningStrikeActivationSystem = Casting<&Forms::LightningStrike>;
using TornadoActivationSystem = Casting<&Forms::Tornado>;
using FrostNovaActivationSystem = Casting<&Forms::FrostNova>;
using ArcaneBlastActivationSystem = Casting<&Forms::ArcaneBlast>;
using FireCircleActivationSystem = Casting<&Forms::FireCircle>;
using ConeOfColdActivationSystem = Casting<&Forms::ConeOfCold>;
using FieryBootsActivationSystem = Casting<&Forms::FieryBoots>;
using ChainLightningActivationSystem = Casting<&Forms::ChainLightning>;
using ChannelLightningActivationSystem = Casting<&Forms::ChannelLightning>;
using FireBreathActivationSystem = Casting<&Forms::FireBreath>;
using ArcaneBeamActivationSystem = Casting<&Forms::ArcaneBeam>;
using FrostOrbsActivationSystem = Casting<&Forms::FrostOrbs>;
using ArcaneDiscActivationSystem = Casting<&Forms::ArcaneDisc>;
using FrostShieldActivationSystem = Casting<&Forms::FrostShield>;
using IcicleRainActivationSystem = Casting<&Forms::IcicleRain>;
using MeteorActivationSystem = Casting<&Forms::Meteor>;
using ArcaneBarrageActivationSystem = Casting<&Forms::ArcaneBarrage>;

// Lets each fireball explode where it ends, also one of an evolved spell, unless it has no force left.
class FireballExplosionSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit FireballExplosionSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return entity.isFireball() && entity.gettingDestroyed() && entity.damage().value > 0;
  }
  void React(const std::vector<GameEntity*>& ended) override;
};

// When the hero's shield breaks, its look ends, too, and the next shield comes a cooldown later.
class FrostShieldBreakSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit FrostShieldBreakSystem(Contexts& contexts);
  bool Filter(GameEntity& hero) const override { return !hero.hasShield(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  GameStateContext& state;
  ecs::GroupOf<GameEntity> skills, shields;
};
