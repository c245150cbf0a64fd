#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// An attack of the hero's as it touches somebody. A spell that has `strikes` may change it before it hurts.
struct Impact {
  GameEntity& attack;
  GameEntity& target;       // an enemy, or the hero who stands in his own meteor
  double force;             // damage of this touch, unless it hits critically
  bool isLasting = false;   // the attack has been touching the target for a while
  bool isCritical = false;  // `strikes` may make it sure; else chance decides
  double damage = 0;        // what the target suffers: known once chance has decided
};

// What all hits have in common. Their damage waits on whom they hit: TakeDamageSystem applies the sum of a frame.
namespace Hits {

void AddDamage(GameEntity& target, double amount, bool isCritical);
bool RollCritical(const GameEntity& attacker);
int CriticalFactor();  // how many times its damage such a hit does: twice, unless a talent doubles that
// To the meter of the skill that the attacker came from, at most what the target had left.
void Count(GameStateContext& state, const GameEntity& attacker, const GameEntity& target, double amount);
// For spells that hurt without a contact: all of the above, and a box breaks.
void Strike(GameEntity& target, const GameEntity& attacker, double amount);
void Push(GameEntity& target, engine::Vec2 push);  // in the place of one that it still feels
// From the hero, as hard as the attack can, or part of that. The enemy carries others along.
void PushAway(GameEntity& enemy, const GameEntity& attack, float part = 1, float most = 1e9f);
void Slow(GameEntity& enemy);
bool KeepForce(Impact& impact);  // for `fliesOn` of what goes through everybody

}  // namespace Hits

// Takes the contacts of one kind that physics has told since the last frame, each once. Those of who is gone are
// dropped.
class ContactSystem : public ecs::ReactiveSystem<GameEntity> {
 protected:
  ContactSystem(Contexts& contexts, const GameMatcher::Of& contacts)
      : ReactiveSystem(contexts.game.CreateCollector(contacts)), game(contexts.game), state(contexts.gameState) {}

  bool Filter(GameEntity& contact) const override { return contact.hasPhysicInfo(); }
  void React(const std::vector<GameEntity*>& contacts) override;
  virtual void Hit(GameEntity& target, GameEntity& attacker, const GameEntity& contact) = 0;

  GameContext& game;
  GameStateContext& state;
};
