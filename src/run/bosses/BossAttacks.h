#pragma once
#include <optional>

#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "player/config/RemoteFeatures.h"

// What a boss can do, and when he does it. He has a basic attack that comes again and again, and in the greater fights
// special skills, one at a time, in the order of his pattern. The longer a fight lasts, the less he waits.

// A boss who has entered the world gets his attack, his skills and his pattern.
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

// Who is ready gets the time at which the next step of his pattern begins.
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

// He grows angry, and begins the step whose time has come.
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
  float calm, furious;  // seconds of a fight between which he grows angry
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
