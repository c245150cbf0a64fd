#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Two spells fuse into one. The systems stand in the order in which they run.

constexpr int kFusingLevel = 5;  // counted from 0: the sixth

// Offers to fuse two spells that both have that level.
class CheckEvolveReadySystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit CheckEvolveReadySystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return entity.isSkill() && entity.isActive() && entity.hasLevel() && !entity.isEvolved();
  }
  void React(const std::vector<GameEntity*>&) override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> evolutions;  // those that aren't ready yet
};

// Fuses two spells once the player has chosen that. Other evolutions can't use the two any more.
class SetEvolvedSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit SetEvolvedSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.isEvolveReady(); }
  void React(const std::vector<GameEntity*>& taken) override;

 private:
  Contexts& contexts;
  ecs::GroupOf<GameEntity> ready;
};

// A fused spell keeps the size of its level, without bonuses that had made it larger.
class ActiveSkillEvolvedSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit ActiveSkillEvolvedSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return (entity.isSkill() || entity.isInitialSkill()) && entity.isEvolved();
  }
  void React(const std::vector<GameEntity*>& fused) override;
};
