#pragma once
#include "ecs/System.h"
#include "run/spells/CastingSystem.h"

// Evolved spells with breath, storms or lightning.

namespace Forms {

CastingSystem::Form FireBeam();
CastingSystem::Form DragonRoar();
CastingSystem::Form Burnado();
CastingSystem::Form Thunderstorm();
CastingSystem::Form FrostfireBoots();
CastingSystem::Form ChainNova();
CastingSystem::Form AurasOfMassChannel();
CastingSystem::Form MassChannel();

}  // namespace Forms

using FireBeamActivationSystem = Casting<&Forms::FireBeam>;
using DragonRoarSystem = Casting<&Forms::DragonRoar>;
using BurnadoActivationSystem = Casting<&Forms::Burnado>;
using ThunderstormSystem = Casting<&Forms::Thunderstorm>;
using FrostfireBootsSystem = Casting<&Forms::FrostfireBoots>;
using ChainNovaActivationSystem = Casting<&Forms::ChainNova>;
using MassChannelReactiveSystem = Casting<&Forms::AurasOfMassChannel>;
using MassChannelSystem = Casting<&Forms::MassChannel>;

// Lightning strikes the enemies that burn, one after another.
class DragonRoarStrikeSystem final : public ecs::System {
 public:
  explicit DragonRoarStrikeSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameStateContext& state;
  ecs::GroupOf<GameEntity> dragons, burning;
};

// Lightning also strikes each enemy that a cloud of the storm touches, once a cast.
class ThunderstormReactiveSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit ThunderstormReactiveSystem(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override { return !enemy.isLightningStrikeImmunity(); }
  void React(const std::vector<GameEntity*>& touched) override;

 private:
  ecs::GroupOf<GameEntity> storms;
};
