#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// An attack of the hero as it touches somebody. A spell that has `strikes` may change the impact before it hurts.
struct Impact {
  GameEntity& attack;
  GameEntity& target;       // an enemy, or the hero standing in his own meteor
  double force;             // damage of this touch, unless it hits critically
  bool isLasting = false;   // the attack has been touching the target for a while
  bool isCritical = false;  // `strikes` may set it; otherwise chance decides
  double damage = 0;        // what the target suffers, critical or not
};

// What all hits have in common. Damage gathers on whoever is hit: TakeDamageSystem applies the sum of each frame.
namespace Hits {

void AddDamage(GameEntity& target, double amount, bool isCritical);
bool RollCritical(const GameEntity& attacker);
int CriticalFactor();  // by how much a critical hit multiplies damage: 2, or 4 if the talent for it has luck
// Adds to the damage meter of the skill that attacked, at most what health the target had left.
void Count(GameStateContext& state, const GameEntity& attacker, const GameEntity& target, double amount);
// For spells that hurt without a contact: does all of the above, and breaks a box.
void Strike(GameEntity& target, const GameEntity& attacker, double amount);
void Push(GameEntity& target, engine::Vec2 push);  // replaces a push that the target still feels
// Pushes the enemy away from the hero, with `part` of the attack's strength. The enemy carries others along.
void PushAway(GameEntity& enemy, const GameEntity& attack, float part = 1, float most = 1e9f);
void Slow(GameEntity& enemy);
bool KeepForce(Impact& impact);  // a `fliesOn` for attacks that go through all enemies

}  // namespace Hits

// Handles contacts of one kind that physics has reported since the last frame, each once. Contacts of an entity that no
// longer exists are dropped.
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
