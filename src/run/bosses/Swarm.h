#pragma once
#include "run/bosses/BossSkill.h"

// A boss sends flocks across the screen, straight through where the hero stands now. Nothing can stop them.
class EnemySwarmActivationSystem final : public BossSkillStart {
 public:
  explicit EnemySwarmActivationSystem(Contexts& contexts);

 private:
  void Start(GameEntity& swarm, GameEntity& boss) override;
};

class EnemySwarmUpdateSystem final : public BossSkillUpdate {
 public:
  explicit EnemySwarmUpdateSystem(Contexts& contexts);

 private:
  void Update(GameEntity& swarm, GameEntity& boss) override;
  void SendFlock(const GameEntity& boss) const;

  GameContext& game;
  GameStateContext& state;
};
