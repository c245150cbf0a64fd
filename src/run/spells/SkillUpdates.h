#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// What the hero's statistics change in what he has already: in his skills, in such objects of theirs as stay with him
// (orbs, discs, channels, what rides on those of evolved spells), in gems that lie about. Whatever else was sent out,
// such as a meteor, keeps what it had.

class SkillUpdateSystem : public ecs::ReactiveSystem<GameEntity> {
 protected:
  // A statistic of the hero's, and the one that follows from it in his skills.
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
