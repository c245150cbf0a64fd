#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Enemies that are hit flash white and start: the hit sets the strength of the flash to 1.
class EmissionFadeOutSystem final : public ecs::System {
 public:
  explicit EmissionFadeOutSystem(Contexts& contexts);
  void Execute() override;

 private:
  ecs::GroupOf<GameEntity> lit;
};

class EmissionChangeSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit EmissionChangeSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override;
  void React(const std::vector<GameEntity*>& changed) override;
};

// The hero stands or walks, and so does what he rides on.
class AnimationSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit AnimationSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasAnimation() && entity.hasAnimator(); }
  void React(const std::vector<GameEntity*>& changed) override;
};

// Shows a strength of the flash on its picture alone.
void ShowHitEffect(GameEntity& entity, float strength);
