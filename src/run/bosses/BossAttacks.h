#pragma once
#include <optional>

#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "player/config/RemoteFeatures.h"

// What a boss can do, and when it does so. A basic attack comes again and again; in the later fights of a run there are
// also special skills, one at a time, in the order of a pattern. The longer a fight lasts, the less the boss waits.

// Gives a boss that has entered the world its attack, its skills and its pattern.
class AddEnemySkillSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit AddEnemySkillSystem(Contexts& contexts);
  bool Filter(GameEntity& boss) const override { return boss.isBoss() && boss.hasView() && !boss.hasSkillIdList(); }
  void React(const std::vector<GameEntity*>& bosses) override;

 private:
  void AddBasicAttack(GameEntity& boss) const;
  void AddPattern(GameEntity& boss) const;
  void AddSkills(GameEntity& boss) const;

  GameContext& game;
  GameStateContext& state;
  const std::optional<BossRushDataSetting> rush;
};

// Tells a boss that is ready when the next step of its pattern begins.
class EnemySetCooldownSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit EnemySetCooldownSystem(Contexts& contexts);
  bool Filter(GameEntity& boss) const override {
    return boss.isReady() && !boss.hasNextActiveTime() && boss.hasSkillPattern() && boss.hasSkillPatternIndex();
  }
  void React(const std::vector<GameEntity*>& bosses) override;

 private:
  GameStateContext& state;
  const bool isRush;
};

// Lets bosses grow angry, and begin the step of their pattern whose time has come.
class EnemySkillSpawnSystem final : public ecs::System {
 public:
  explicit EnemySkillSpawnSystem(Contexts& contexts);
  void Execute() override;

 private:
  void Enrage(GameEntity& boss) const;
  void BeginStep(GameEntity& boss) const;

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> bosses;
  float calm, furious;  // second of a fight at which a boss begins to grow angry, and at which it is angriest
};

class BasicBossAttackActivationSystem final : public ecs::System {
 public:
  explicit BasicBossAttackActivationSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> attacks;
};
