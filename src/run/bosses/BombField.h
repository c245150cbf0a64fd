#pragma once
#include "run/bosses/BossSkill.h"

// A boss's bombs lie in rings around the middle of the cage, or around the hero where there is no cage. Some bosses lay
// them in regular rings around themselves or around the hero. All bombs blow up at once.
class EnemyBombsActivationSystem final : public BossSkillStart {
 public:
  explicit EnemyBombsActivationSystem(Contexts& contexts);

 private:
  void Start(GameEntity& skill, GameEntity& boss) override;
  GameContext& game;
};

class EnemyBombsUpdateSystem final : public BossSkillUpdate {
 public:
  explicit EnemyBombsUpdateSystem(Contexts& contexts);

 private:
  void Update(GameEntity& skill, GameEntity& boss) override;
};
