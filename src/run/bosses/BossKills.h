#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// What the death of a boss does. Its skills and its cage end with it, too: EndBossFight (world/DestroySystems.h).

class BossKill : public ecs::ReactiveSystem<GameEntity> {
 protected:
  explicit BossKill(Contexts& contexts)
      : ReactiveSystem(contexts.game.CreateCollector(
            GameMatcher::AllOf({GameMatcher::Enemy, GameMatcher::Destroyed, GameMatcher::Boss}))),
        game(contexts.game),
        state(contexts.gameState) {}
  static bool IsOfStage(const GameEntity& boss) { return boss.isBoss() && !boss.isBossEncounter(); }

  GameContext& game;
  GameStateContext& state;
};

// Remembers when a boss fell: the next wave waits a little after that.
class BossKillTimeSystem final : public BossKill {
 public:
  explicit BossKillTimeSystem(Contexts& contexts) : BossKill(contexts) {}
  bool Filter(GameEntity& boss) const override { return IsOfStage(boss); }
  void React(const std::vector<GameEntity*>& bosses) override;
};

// Heals the hero, if he has the talent or the gloves for it.
class BossKillHealSystem final : public BossKill {
 public:
  explicit BossKillHealSystem(Contexts& contexts) : BossKill(contexts) {}
  bool Filter(GameEntity& boss) const override { return boss.isBoss(); }
  void React(const std::vector<GameEntity*>& bosses) override;
};

// All enemies are pushed away from the middle of the cage; flocks and everything that the boss has thrown vanish.
class BossKillDestroyEnemiesSystem final : public BossKill {
 public:
  explicit BossKillDestroyEnemiesSystem(Contexts& contexts);
  bool Filter(GameEntity& boss) const override { return IsOfStage(boss); }
  void React(const std::vector<GameEntity*>& bosses) override;

 private:
  ecs::GroupOf<GameEntity> living, flocks, thrown;
};
