#pragma once
#include "run/bosses/BossSkill.h"

namespace ChargeStep {
enum { Aiming = 0, Holding = 2, Dashing, Impact };  // values of the skill's `Count`
}

// A boss stands still and aims, and a lane on the ground shows where it will run. The wall of the cage or arena stops
// it (`EnemyGO` reports that), and shots fly from there in all directions.
class EnemyChargeActivationSystem final : public BossSkillStart {
 public:
  explicit EnemyChargeActivationSystem(Contexts& contexts);

 private:
  void Start(GameEntity& charge, GameEntity& boss) override;
};

class EnemyChargeUpdateSystem final : public BossSkillUpdate {
 public:
  explicit EnemyChargeUpdateSystem(Contexts& contexts);

 private:
  void Update(GameEntity& charge, GameEntity& boss) override;
  void Aim(const GameEntity& charge, const GameEntity& boss) const;
  static void DropTrail(GameEntity& charge, const GameEntity& boss);
  void Crash(GameEntity& charge, GameEntity& boss) const;

  GameContext& game;
};
