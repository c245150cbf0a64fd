#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "run/spells/CastingSystem.h"

// What lies around the hero all the time.

namespace Forms {
CastingSystem::Form LightningAura();  // nobody casts it: it says how auras hit and go, also those of evolved spells
}

// The Lightning Aura is the skill's own entity: it is there as long as he has the skill. It is as large as its level
// says, from when that changes.
class LightningAuraSizeSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit LightningAuraSizeSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return entity.hasSize() && entity.hasView() && entity.hasPhysicsGO();
  }
  void React(const std::vector<GameEntity*>& auras) override;
};

class LightningAuraPositionSystem final : public ecs::System {
 public:
  explicit LightningAuraPositionSystem(Contexts& contexts);
  void Execute() override;

 private:
  ecs::GroupOf<GameEntity> auras;
};

// Once its spell lends it to others (to missiles, to the tips of channels), there is none around the hero.
class LentAuraSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit LentAuraSystem(Contexts& contexts);
  bool Filter(GameEntity& aura) const override { return aura.hasView() && aura.hasPhysicsGO(); }
  void React(const std::vector<GameEntity*>& auras) override;

 private:
  ecs::GroupOf<GameEntity> borrowers;
};

// In two or more pieces of the enchanted set he has an aura in which enemy shots are slower (world/SyncPositionSystem).
class ProjectileAuraPositionSystem final : public ecs::System {
 public:
  explicit ProjectileAuraPositionSystem(Contexts& contexts);
  void Execute() override;

 private:
  ecs::GroupOf<GameEntity> auras;
};
