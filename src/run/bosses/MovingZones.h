#pragma once
#include "run/bosses/BossSkill.h"

// Large zones that hurt the hero roam the cage and bounce off its walls.
class EnemyMovingZonesActivationSystem final : public BossSkillStart {
 public:
  explicit EnemyMovingZonesActivationSystem(Contexts& contexts);

 private:
  void Start(GameEntity& skill, GameEntity& boss) override;
};

class EnemyMovingZonesUpdateSystem final : public BossSkillUpdate {
 public:
  explicit EnemyMovingZonesUpdateSystem(Contexts& contexts);

 private:
  void Update(GameEntity& skill, GameEntity& boss) override;
};
