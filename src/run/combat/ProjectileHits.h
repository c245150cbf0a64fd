#pragma once
#include <vector>

#include "run/combat/HitSparks.h"
#include "run/combat/Hits.h"

// What the hero's attacks do to the enemies that they touch. How often each may hit the same enemy, and what is special
// about it, its spell says itself (`Again`, `Impact`).

void ForgetHits(const GameEntity& skill);  // as it casts: its next objects can hit those whom the last ones have hit

class AttackSystem : public ContactSystem {
 protected:
  using ContactSystem::ContactSystem;
  static void Roll(Impact& impact);  // dice for a critical hit
  void Land(const Impact& impact);

 private:
  HitSparks sparks;
};

// Hits at the first touch. Only these push, and use up what doesn't pierce.
class ProjectileHitSystem final : public AttackSystem {
 public:
  explicit ProjectileHitSystem(Contexts& contexts);

 private:
  void React(const std::vector<GameEntity*>& contacts) override;
  void Hit(GameEntity& enemy, GameEntity& attacker, const GameEntity& contact) override;
  void UseUp(Impact& impact);

  engine::FreeListVector<const GameEntity*> usedUp;  // in this pass: they touch nobody else
};

// Hits that go on for as long as the attack touches an enemy.
class ProjectileHitStaySystem final : public AttackSystem {
 public:
  explicit ProjectileHitStaySystem(Contexts& contexts);

 private:
  void Hit(GameEntity& enemy, GameEntity& attacker, const GameEntity& contact) override;
};

// The hero stands in what he has cast himself: it never hurts him, but a meteor may heal him.
class ProjectileHitStayPlayerSystem final : public ContactSystem {
 public:
  explicit ProjectileHitStayPlayerSystem(Contexts& contexts);

 private:
  void Hit(GameEntity& hero, GameEntity& attacker, const GameEntity& contact) override;
};
