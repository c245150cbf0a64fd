#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// A passive skill makes the hero better as soon as it has a `Level`. His bonuses have other sources, too: so a new
// level first takes back what the last one gave.
class PassiveLevelUpSystem : public ecs::ReactiveSystem<GameEntity> {
 public:
  enum class Rule { Add, AddTenths, Multiply };

 protected:
  using Get = float (*)(const GameEntity& hero);
  using Set = void (GameEntity::*)(float bonus);
  PassiveLevelUpSystem(Contexts& contexts, GameMatcher::Each skill, Get get, Set set, Rule rule);

 private:
  bool Filter(GameEntity& entity) const override { return entity.hasLevel(); }
  void React(const std::vector<GameEntity*>& skills) override;

  Contexts& contexts;
  Get get;
  Set set;
  Rule rule;
  int given = -1;  // the level whose bonus the hero has now; -1: none
};

template <GameMatcher::Each kSkill, auto kBonus, auto kReplace, PassiveLevelUpSystem::Rule kRule>
class BonusLevelUpSystem final : public PassiveLevelUpSystem {
 public:
  explicit BonusLevelUpSystem(Contexts& contexts)
      : PassiveLevelUpSystem(
            contexts, kSkill, [](const GameEntity& hero) { return (hero.*kBonus)().value; }, kReplace, kRule) {}
};

#define PASSIVE_SKILL(Name, Stat, how)                                                               \
  using Name##LevelUpSystem = BonusLevelUpSystem<GameMatcher::Name##Skill, &GameEntity::bonus##Stat, \
                                                 &GameEntity::ReplaceBonus##Stat, PassiveLevelUpSystem::Rule::how>
PASSIVE_SKILL(CooldownReduction, CooldownReduction, Add);
PASSIVE_SKILL(DamageBuff, DamageMultiplier, Multiply);
PASSIVE_SKILL(DamageReduction, DamageReduction, Add);
PASSIVE_SKILL(Dodge, Dodge, Add);
PASSIVE_SKILL(HPRegen, HpRegen, AddTenths);
PASSIVE_SKILL(LootRadius, LootRadius, Multiply);
PASSIVE_SKILL(MovementSpeed, MovementSpeed, Multiply);
PASSIVE_SKILL(XPGain, XpMultiplier, Multiply);
#undef PASSIVE_SKILL

// A new level gives the hero the additional health at once, not only room for it.
class MaxHPLevelUpSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit MaxHPLevelUpSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasLevel(); }
  void React(const std::vector<GameEntity*>& skills) override;

 private:
  Contexts& contexts;
};

// Spreads levels evenly over a run once two spells have fused: experience counts less where they would come too fast.
// Something is left to choose for long, and once cards can bring nothing but percentages they come seldom, and with
// more levels at once (`SkillDraw::LevelsOf`). Whoever has waited for long, as in a boss's cage, has all experience
// count again until his next level.
class SeldomLevelsSystem final : public ecs::System {
 public:
  explicit SeldomLevelsSystem(Contexts& contexts)
      : game(contexts.game),
        state(contexts.gameState),
        learned(game.GetGroup(GameMatcher::AllOf({GameMatcher::Skill, GameMatcher::Active, GameMatcher::Level}))) {}
  // Asks in each frame: spells become full within a wave, too, and in a run that goes on after its wave is there.
  void Execute() override;

 private:
  float LevelsAWave(int wave) const;  // as many as should come

  GameContext& game;
  GameStateContext& state;
  const ecs::GroupOf<GameEntity> learned;  // the spells that the hero has learned
  float worth = 1;                         // of experience, by now
  int level = -1;                          // the hero's, since that time
  float since = 0;
};

// Heals the hero in each second by a part of his whole health.
class HPRegenActivationSystem final : public ecs::System {
 public:
  explicit HPRegenActivationSystem(Contexts& contexts) : game(contexts.game) {}
  void Execute() override;

 private:
  GameContext& game;
  double gathered = 0;  // healing that is too little to be given yet
};
