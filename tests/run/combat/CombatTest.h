#pragma once
#include "TestGame.h"
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Fights without a scene: entities, the systems that a test names, a clock and contacts that it sets itself.
class CombatTest : public TestGame {
 protected:
  CombatTest();

  // Systems run in this order in each pass. Create them first, since they only notice later changes.
  template <class... Systems>
  void Use() {
    (systems.Add<Systems>(Contexts::sharedInstance()), ...);
  }
  void Pass(int count = 1) {
    for (int i = 0; i < count; i++) systems.Execute();
  }
  void SetTime(float seconds) { state.ReplaceTime(seconds); }

  GameEntity& Add(engine::Vec3 place);  // anything that has an `Id`
  GameEntity& AddEnemy(engine::Vec3 place, double health = 100);
  GameEntity& AddAttack(double damage);  // an attack by the hero

  using Flag = void (GameEntity::*)(bool);
  using Flags = std::initializer_list<Flag>;
  static GameEntity& With(GameEntity& entity, Flags flags);  // sets these marks, too

  // As the physics world reports it.
  void Touch(GameEntity& touched, GameEntity& attacker, Flag kind, Flag source = &GameEntity::isProjectile);

  static double PendingDamage(const GameEntity& of) { return of.hasDamaged() ? of.damaged().value : 0; }

  GameContext& game = Contexts::sharedInstance().game;
  GameStateContext& state = Contexts::sharedInstance().gameState;
  GameEntity& hero;  // at the origin, with 100 health and neutral statistics

 private:
  GameEntity& AddHero();
  ecs::Feature systems;
};
