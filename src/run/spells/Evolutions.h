#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Two spells become one: from when that is offered until they have made room for it. In the order in which these act.

// A pair that has reached the sixth level can be fused.
class CheckEvolveReadySystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit CheckEvolveReadySystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return entity.isSkill() && entity.isActive() && entity.hasLevel() && !entity.isEvolved();
  }
  void React(const std::vector<GameEntity*>&) override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> evolutions;  // that can still become ready
};

// The player has taken an evolution. Its two spells are gone for any other one.
class SetEvolvedSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit SetEvolvedSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.isEvolveReady(); }
  void React(const std::vector<GameEntity*>& taken) override;

 private:
  Contexts& contexts;
  ecs::GroupOf<GameEntity> ready;
};

// A spell that was fused keeps the size of its level, without what else had made it larger.
class ActiveSkillEvolvedSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit ActiveSkillEvolvedSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return (entity.isSkill() || entity.isInitialSkill()) && entity.isEvolved();
  }
  void React(const std::vector<GameEntity*>& fused) override;
};
