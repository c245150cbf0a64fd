#pragma once
#include "engine/core/Math.h"
#include "run/bosses/BossSkill.h"

// A beam sweeps around the boss. First a thin line shows where it is, and which way it goes.
class EnemyLaserActivationSystem final : public BossSkillStart {
 public:
  explicit EnemyLaserActivationSystem(Contexts& contexts);

 private:
  void Start(GameEntity& skill, GameEntity& boss) override;
};

class EnemyLaserUpdateSystem final : public BossSkillUpdate {
 public:
  explicit EnemyLaserUpdateSystem(Contexts& contexts);

 private:
  void Update(GameEntity& skill, GameEntity& boss) override;
  void Turn(GameEntity& skill, GameEntity& beam, engine::Vec3 place);

  engine::Vec3 lastWay{1, 0, 0};  // the next laser begins where one stopped
};
