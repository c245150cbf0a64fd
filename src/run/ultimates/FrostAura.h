#pragma once
#include "run/ultimates/Ultimate.h"

// Each charge surrounds the hero with snow that hurts all enemies near him. When it is fired, the snow bursts.
namespace FrostAura {

void Put(GameEntity& ulti);
bool IsFree(const GameEntity& ulti);  // with all stars, chance may let it keep its charge
void Burst(GameEntity& ulti);

}  // namespace FrostAura

using FrostAuraActivationSystem = UltiActivation<&GameEntity::isUltiFrostAura, &FrostAura::Burst>;

// Restores the aura in a continued run whose ultimate was charged.
class FrostAuraSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit FrostAuraSystem(Contexts& contexts);
  bool Filter(GameEntity& ulti) const override { return ulti.isReady() && auras.Count() == 0; }
  void React(const std::vector<GameEntity*>& charged) override { FrostAura::Put(*charged[0]); }

 private:
  ecs::GroupOf<GameEntity> auras;
};

class UpdateFrostAuraDamageSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit UpdateFrostAuraDamageSystem(Contexts& contexts);
  bool Filter(GameEntity& ulti) const override { return ulti.isUltiFrostAura() && ulti.isUlti() && ulti.hasDamage(); }
  void React(const std::vector<GameEntity*>& changed) override;

 private:
  ecs::GroupOf<GameEntity> auras;
};

// A hit on the hero may also let the aura burst, less strongly (combat/TakeDamageSystem): each `FrostAuraExplode` does.
class FrostAuraExplosionSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit FrostAuraExplosionSystem(Contexts& contexts);
  bool Filter(GameEntity& request) const override { return request.hasFrostAuraExplode(); }
  void React(const std::vector<GameEntity*>& requests) override;

 private:
  GameContext& game;
};
