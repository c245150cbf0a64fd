#pragma once
#include "run/bosses/BossSkill.h"

// What a boss shoots all the time. The attack becomes `Active` whenever it is due. The fourth kind is in Chaser.h.

// One shot after the other, aimed where the hero will be.
class MinigunActivationSystem final : public BossSkillStart {
 public:
  explicit MinigunActivationSystem(Contexts& contexts);

 private:
  void Start(GameEntity& attack, GameEntity& boss) override;
};

// Many shots at once, roughly towards the hero.
class ShotgunActivationSystem final : public BossSkillStart {
 public:
  explicit ShotgunActivationSystem(Contexts& contexts);

 private:
  void Start(GameEntity& attack, GameEntity& boss) override;
};

// A number of shots bounces around in the cage, however many bosses there are; one that has hit is replaced.
class BouncerActivationSystem final : public ecs::System {
 public:
  explicit BouncerActivationSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> attacks, shots;
};
