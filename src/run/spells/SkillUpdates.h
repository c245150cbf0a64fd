#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// What the hero's statistics change in what he has already: in his skills, in orbs and discs, which last as long as the
// run, in gems that lie about. Whatever else was sent out keeps what it had.

class UpdateSkillCooldownsSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit UpdateSkillCooldownsSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasCooldownReduction(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> skills;
};

class UpdateSkillDamagesSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit UpdateSkillDamagesSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasDamageMultiplier(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> skills;
};

class UpdateSkillCritChancesSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit UpdateSkillCritChancesSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasCritChance(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> skills;
};

class UpdateLootRadiusSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit UpdateLootRadiusSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasLootRadius(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  ecs::GroupOf<GameEntity> gems;
};
