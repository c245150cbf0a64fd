#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Enemies flash white and flinch when they are hit: a hit sets `Emission`, the strength of the flash, to 1.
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

// Tells the animators of the hero and his mount whether he stands or walks.
class AnimationSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit AnimationSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasAnimation() && entity.hasAnimator(); }
  void React(const std::vector<GameEntity*>& changed) override;
};

// Draws the entity with a flash of that strength, without changing its `Emission`.
void ShowHitEffect(GameEntity& entity, float strength);
