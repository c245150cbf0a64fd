#pragma once
#include "run/ultimates/Ultimate.h"

// A whirl opens where the hero stands and holds all enemies that touch it, except bosses (`UnstableSurgeFrozen`). After
// three seconds it explodes and flings them out.
void OpenUnstableSurge(GameEntity& ulti);

using UnstableSurgeActivationSystem = UltiActivation<&GameEntity::isUltiUnstableSurge, &OpenUnstableSurge>;

// An enemy that the whirl holds drifts towards its middle.
class UnstableSurgeFrozenGainedSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit UnstableSurgeFrozenGainedSystem(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override {
    return enemy.hasUnstableSurgeFrozen() && enemy.isEnemy() && enemy.hasEnemyData();
  }
  void React(const std::vector<GameEntity*>& held) override;
};

class UnstableSurgeFrozenLostSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit UnstableSurgeFrozenLostSystem(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override {
    return !enemy.hasUnstableSurgeFrozen() && !enemy.gettingDestroyed() && enemy.hasEnemyData();
  }
  void React(const std::vector<GameEntity*>& released) override;
};
