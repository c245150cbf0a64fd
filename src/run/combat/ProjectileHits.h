#pragma once
#include <vector>

#include "run/combat/HitSparks.h"
#include "run/combat/Hits.h"

// What the hero's attacks do to the enemies that they touch. Some may hit the same enemy only once a cast, or again
// after a while: the table in the .cpp has them all.

void ForgetHits(const GameEntity& skill);  // as it casts: its next objects can hit those whom the last ones have hit

// Hits at the first touch. Only these push, and use up what doesn't pierce.
class ProjectileHitSystem final : public ContactSystem {
 public:
  explicit ProjectileHitSystem(Contexts& contexts);

 private:
  void React(const std::vector<GameEntity*>& contacts) override;
  void Hit(GameEntity& enemy, GameEntity& attacker, const GameEntity& contact) override;
  void PushAway(GameEntity& enemy, const GameEntity& attacker) const;
  void UseUp(GameEntity& attacker, const GameEntity& enemy, double value, double amount);
  double WhatIsLeft(GameEntity& attacker, const GameEntity& enemy, double value, double amount) const;
  bool Explodes(GameEntity& bolt) const;
  double Hurt(GameEntity& enemy, const GameEntity& attacker, double amount, bool isCritical) const;
  void Mark(GameEntity& enemy, const GameEntity& attacker) const;

  engine::FreeListVector<const GameEntity*> usedUp;  // in this pass: they touch nobody else
  HitSparks sparks;
};

// Hits that go on for as long as the attack touches an enemy.
class ProjectileHitStaySystem final : public ContactSystem {
 public:
  explicit ProjectileHitStaySystem(Contexts& contexts);

 private:
  void Hit(GameEntity& enemy, GameEntity& attacker, const GameEntity& contact) override;
  void PushByBook(GameEntity& enemy, const GameEntity& book) const;

  HitSparks sparks;
};

// The hero stands in what he has cast himself: a meteor may heal him.
class ProjectileHitStayPlayerSystem final : public ContactSystem {
 public:
  explicit ProjectileHitStayPlayerSystem(Contexts& contexts);

 private:
  void Hit(GameEntity& hero, GameEntity& attacker, const GameEntity& contact) override;
};
