#pragma once
#include <vector>

#include "run/combat/HitSparks.h"
#include "run/combat/Hits.h"

// What the hero's attacks do to the enemies that they touch. Each spell says itself how often it may hit the same enemy
// (`Again`), and what is special about its hits (`Impact`).

void ForgetHits(const GameEntity& skill);  // called as the skill casts: its next objects can hit the same enemies again

class AttackSystem : public ContactSystem {
 protected:
  using ContactSystem::ContactSystem;
  static void Roll(Impact& impact);  // decides whether the hit is critical
  void Land(const Impact& impact);

 private:
  HitSparks sparks;
};

// Hits at the first touch. Only these push enemies, and use up attacks that don't pierce.
class ProjectileHitSystem final : public AttackSystem {
 public:
  explicit ProjectileHitSystem(Contexts& contexts);

 private:
  void React(const std::vector<GameEntity*>& contacts) override;
  void Hit(GameEntity& enemy, GameEntity& attacker, const GameEntity& contact) override;
  void UseUp(Impact& impact);

  engine::FreeListVector<const GameEntity*> usedUp;  // attacks that ended in this pass: they hit nobody else
};

// Hits that go on for as long as the attack touches an enemy.
class ProjectileHitStaySystem final : public AttackSystem {
 public:
  explicit ProjectileHitStaySystem(Contexts& contexts);

 private:
  void Hit(GameEntity& enemy, GameEntity& attacker, const GameEntity& contact) override;
};

// The hero stands in an attack of his own: it never hurts him, but a meteor may heal him.
class ProjectileHitStayPlayerSystem final : public ContactSystem {
 public:
  explicit ProjectileHitStayPlayerSystem(Contexts& contexts);

 private:
  void Hit(GameEntity& hero, GameEntity& attacker, const GameEntity& contact) override;
};
