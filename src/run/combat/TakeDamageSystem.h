#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "run/combat/DamageNumbers.h"

// Takes the damage that has gathered on the hero or an enemy in this frame from its health, and shows and sounds the
// hit.
class TakeDamageSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit TakeDamageSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override;
  void React(const std::vector<GameEntity*>& hurt) override;

 private:
  void Apply(GameEntity& target);

  double HurtHero(GameEntity& hero, double damage);
  void Overcharge(GameEntity& hero);
  double Soften(GameEntity& hero, double damage) const;
  void Flinch(const GameEntity& hero);
  void BurstFrostAura();

  double HurtEnemy(GameEntity& enemy, double damage);
  double Strengthen(const GameEntity& enemy, double damage) const;
  bool IsExecuted(const GameEntity& enemy) const;

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> passiveSkills;  // all that exist, learnt or not
  DamageNumbers numbers;
  bool isHeard = false;
  float flinched = -1;  // when the hero last flashed
};
