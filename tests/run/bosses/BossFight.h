#pragma once
#include "run/RunGame.h"

struct BossValues;

// What tests expect of bosses, whatever designers make of those in the game.
std::shared_ptr<const BossValues> EveryAttack();

// A run with a boss who does only what a test tells him.
class BossFight : public RunGame {
 protected:
  using Flag = void (GameEntity::*)(bool);
  static constexpr float kSpeed = 100, kDamage = 10;  // of his kind, and his

  void Enter();  // a run in which only he fights
  GameEntity& AddBoss(engine::Vec3 place, float anger = 1);
  void Attack(GameEntity& boss, Flag flag);                               // his basic attack, once
  GameEntity& Begin(GameEntity& boss, Flag flag, const char* name = "");  // a special skill

  // What he has put into the world.
  std::vector<GameEntity*> Thrown(ecs::Component<GameEntity> flag) const;
};
