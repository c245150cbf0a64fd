#pragma once
#include "run/bosses/BossSkill.h"

// A boss leaps off the screen and crashes down where a mark fills on the ground; shots fly from there in all
// directions. A boss also enters this way (`Spawned`): then it hangs longer and no shots fly. In the air nothing can
// hurt the boss.
class EnemySmashActivationSystem final : public BossSkillStart {
 public:
  explicit EnemySmashActivationSystem(Contexts& contexts);

 private:
  void Start(GameEntity& smash, GameEntity& boss) override;
  engine::Vec3 ChoosePlace(const GameEntity& smash) const;

  GameContext& game;
  GameStateContext& state;
};

class EnemySmashUpdateSystem final : public BossSkillUpdate {
 public:
  explicit EnemySmashUpdateSystem(Contexts& contexts);

 private:
  void Update(GameEntity& smash, GameEntity& boss) override;
  void BossIsGone(GameEntity& smash) override;
  void Land(GameEntity& smash, GameEntity& boss) const;
  void SendSidekick() const;

  GameContext& game;
  GameStateContext& state;
};
