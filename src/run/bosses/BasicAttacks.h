#pragma once
#include "run/bosses/BossSkill.h"

// What a boss shoots all the time. His attack becomes `Active` whenever it is due; Chaser.h has the fourth one.

// One shot after the other, where the hero will be.
class MinigunActivationSystem final : public BossSkillStart {
 public:
  explicit MinigunActivationSystem(Contexts& contexts);

 private:
  void Start(GameEntity& attack, GameEntity& boss) override;
};

// Many at once, more or less there.
class ShotgunActivationSystem final : public BossSkillStart {
 public:
  explicit ShotgunActivationSystem(Contexts& contexts);

 private:
  void Start(GameEntity& attack, GameEntity& boss) override;
};

// So many bounce around in his cage, whoever's they are; one that has hit is replaced.
class BouncerActivationSystem final : public ecs::System {
 public:
  explicit BouncerActivationSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> attacks, shots;
};
