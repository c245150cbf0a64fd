#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "run/spells/CastingSystem.h"

// Auras that lie around the hero all the time.

namespace Forms {
CastingSystem::Form LightningAura();  // nobody casts it: it says how auras hit and end, also those of evolved spells
}

// The Lightning Aura is the skill's own entity, and exists as long as the hero has the skill. This system gives it the
// size of its level.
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

// Hides the hero's own aura while an evolved spell uses it for missiles or for the tips of channels.
class LentAuraSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit LentAuraSystem(Contexts& contexts);
  bool Filter(GameEntity& aura) const override { return aura.hasView() && aura.hasPhysicsGO(); }
  void React(const std::vector<GameEntity*>& auras) override;

 private:
  ecs::GroupOf<GameEntity> borrowers;
};

// The aura of the enchanted set slows down enemies' shots (world/SyncPositionSystem). Here it follows the hero.
class ProjectileAuraPositionSystem final : public ecs::System {
 public:
  explicit ProjectileAuraPositionSystem(Contexts& contexts);
  void Execute() override;

 private:
  ecs::GroupOf<GameEntity> auras;
};
