#pragma once
#include "run/spells/CastingSystem.h"

// The spells that cast by their cooldown. Each is made of what `CastingSystem::Form` offers.

class FrostboltActivationSystem final : public CastingSystem {
 public:
  explicit FrostboltActivationSystem(Contexts& contexts);
};

class LightningStrikeActivationSystem final : public CastingSystem {
 public:
  explicit LightningStrikeActivationSystem(Contexts& contexts);
};

class TornadoActivationSystem final : public CastingSystem {
 public:
  explicit TornadoActivationSystem(Contexts& contexts);
};

class FireballActivationSystem final : public CastingSystem {
 public:
  explicit FireballActivationSystem(Contexts& contexts);
};

// Where a fireball ends it explodes, unless it has no force left.
class FireballExplosionSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit FireballExplosionSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return entity.isFireball() && entity.gettingDestroyed() && entity.damage().value > 0;
  }
  void React(const std::vector<GameEntity*>& ended) override;
};

class FrostNovaActivationSystem final : public CastingSystem {
 public:
  explicit FrostNovaActivationSystem(Contexts& contexts);
};

class ArcaneBlastActivationSystem final : public CastingSystem {
 public:
  explicit ArcaneBlastActivationSystem(Contexts& contexts);
};

class LightningBoltActivationSystem final : public CastingSystem {
 public:
  explicit LightningBoltActivationSystem(Contexts& contexts);
};
