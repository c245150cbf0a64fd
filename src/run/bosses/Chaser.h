#pragma once
#include "run/bosses/BossSkill.h"

// A boss's shots that follow the hero. They leave the boss one after another, to its left and right; they begin fast
// and almost straight, slow down, and curl in on the hero for a few seconds.
class ChaserActivationSystem final : public BossSkillStart {
 public:
  explicit ChaserActivationSystem(Contexts& contexts);

 private:
  void Start(GameEntity& attack, GameEntity& boss) override;
};

class ChaserUpdateSystem final : public ecs::System {
 public:
  explicit ChaserUpdateSystem(Contexts& contexts);
  void Execute() override;

 private:
  void Release(GameEntity& chaser, GameEntity& boss) const;
  void Fly(GameEntity& chaser, float slowing) const;
  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> chasers;
};
