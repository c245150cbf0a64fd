#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// A spell or weapon has reached a level, its first one or a new one: it gets that level's statistics.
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
