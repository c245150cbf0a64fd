#pragma once
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "run/combat/Hits.h"

// What enemies, their shots and what they leave on the ground do to the hero, and how his gear answers.
class EnemyHitSystem final : public ContactSystem {
 public:
  // Which enemies have hurt the hero and how much, before his gear answers: `./bench balance` tells whose blows decide.
  static inline engine::Static<engine::Event<const GameEntity&, double>> OnHurt;

  explicit EnemyHitSystem(Contexts& contexts);

 private:
  static constexpr float kSting = 0.2f;  // seconds from one wasp's sting to the next, however many there are

  void Hit(GameEntity& hero, GameEntity& attacker, const GameEntity& contact) override;
  bool KillsAtOnce(GameEntity& hero, const GameEntity& attacker) const;
  bool MaySting();
  double Body(GameEntity& attacker) const;
  double Shot(const GameEntity& hero, GameEntity& shot) const;
  bool Reflects(const GameEntity& hero, GameEntity& shot) const;
  double Answer(const GameEntity& hero, double damage) const;
  void PushBack(const GameEntity& hero, GameEntity& closest) const;

  float lastSting = -kSting;
};
