#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Gives a spell or weapon the statistics of its level when it is learned or gets a new level.
class ActiveSkillLevelUpSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit ActiveSkillLevelUpSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return (entity.isSkill() || entity.isInitialSkill()) && entity.hasLevel();
  }
  void React(const std::vector<GameEntity*>& skills) override;

 private:
  void LevelUp(GameEntity& skill);
  void Appear(GameEntity& skill) const;

  Contexts& contexts;
};
