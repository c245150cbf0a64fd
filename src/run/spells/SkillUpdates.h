#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Passes changes of the hero's statistics on to his skills, to those of their objects that stay with him (orbs, discs,
// channels, and what evolved spells put on them), and to the gems on the ground. Other objects, such as a falling
// meteor, keep the values with which they were sent out.

class SkillUpdateSystem : public ecs::ReactiveSystem<GameEntity> {
 protected:
  // `his`: the hero's statistic that has changed; `theirs`: the one of his skills that depends on it.
  SkillUpdateSystem(Contexts& contexts, GameMatcher::Each his, GameMatcher::Each theirs);
  bool Filter(GameEntity& entity) const override { return entity.HasComponent(his.index); }

  GameContext& game;
  ecs::GroupOf<GameEntity> skills;

 private:
  GameMatcher::Each his;
};

class UpdateSkillCooldownsSystem final : public SkillUpdateSystem {
 public:
  explicit UpdateSkillCooldownsSystem(Contexts& contexts)
      : SkillUpdateSystem(contexts, GameMatcher::CooldownReduction, GameMatcher::Cooldown) {}
  void React(const std::vector<GameEntity*>& heroes) override;
};

class UpdateSkillDamagesSystem final : public SkillUpdateSystem {
 public:
  explicit UpdateSkillDamagesSystem(Contexts& contexts)
      : SkillUpdateSystem(contexts, GameMatcher::DamageMultiplier, GameMatcher::Damage) {}
  void React(const std::vector<GameEntity*>& heroes) override;
};

class UpdateSkillCritChancesSystem final : public SkillUpdateSystem {
 public:
  explicit UpdateSkillCritChancesSystem(Contexts& contexts)
      : SkillUpdateSystem(contexts, GameMatcher::CritChance, GameMatcher::CritChance) {}
  void React(const std::vector<GameEntity*>& heroes) override;
};

class UpdateLootRadiusSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit UpdateLootRadiusSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasLootRadius(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  ecs::GroupOf<GameEntity> gems;
};
