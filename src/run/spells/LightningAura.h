#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// The Lightning Aura is the skill's own entity: it lies around the hero as long as he has the skill.

// It is as large as its level says, from when that changes.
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
