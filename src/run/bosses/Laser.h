#pragma once
#include "engine/core/Math.h"
#include "run/bosses/BossSkill.h"

// Beams sweep around the boss, or to and fro. At first thin lines show where the beams will be, and which way they go.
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
  void Turn(GameEntity& skill, const LaserValues& values, float speed);

  engine::Vec3 lastWay{1, 0, 0};  // where the last laser stopped: the next one begins there
};
