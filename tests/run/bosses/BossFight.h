#pragma once
#include "run/RunGame.h"

struct BossValues;

// A boss with known values, whatever designers change in the game.
std::shared_ptr<const BossValues> EveryAttack();

// A run with a boss who only attacks when a test tells him to.
class BossFight : public RunGame {
 protected:
  using Flag = void (GameEntity::*)(bool);
  static constexpr float kSpeed = 100, kDamage = 10;  // speed of his kind, and his damage

  void Enter();  // begins a run in which only the boss attacks
  GameEntity& AddBoss(engine::Vec3 place, float anger = 1);
  void Attack(GameEntity& boss, Flag flag);                               // uses a basic attack once
  GameEntity& Begin(GameEntity& boss, Flag flag, const char* name = "");  // a special skill

  // Everything that the boss has thrown.
  std::vector<GameEntity*> Thrown(ecs::Component<GameEntity> flag) const;
};
