#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// A chest of skills: the hero runs into it, it flies to him, and the slot machine opens. Until then it stays where it
// fell, also in a continued run.
namespace SkillChests {

constexpr int kRichWave = 32;  // chests from this wave on hold at least two levels of skills

// A chest that falls to its `Position`, at once or when it is shown.
void Make(GameEntity& chest, bool isRich, bool isShown = true);
void Show(GameEntity& chest);

}  // namespace SkillChests

// The last elite of a group leaves a chest, and so does each boss.
class ChestSpawnSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit ChestSpawnSystem(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override {
    return enemy.isEnemy() && enemy.gettingDestroyed() && (enemy.isElite() || enemy.isBoss());
  }
  void React(const std::vector<GameEntity*>& enemies) override;

 private:
  void Drop(const GameEntity& enemy) const;

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> elites;
};

// A boss's chest falls a second after the last burst of the boss's death (`boss-death` in assets/run/visuals): who
// stands there opens it at once, and shall see first that he has won.
class ChestDelayedSpawnSystem final : public ecs::System {
 public:
  explicit ChestDelayedSpawnSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameStateContext& state;
  ecs::GroupOf<GameEntity> waiting;
};

// Chests outside a boss's cage move in as it rises: after the last boss the run ends, and nobody could get them.
class ChestCageSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit ChestCageSystem(Contexts& contexts);
  bool Filter(GameEntity& cage) const override { return cage.isBossCage(); }
  void React(const std::vector<GameEntity*>& cages) override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> chests;
};

class ChestHitSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit ChestHitSystem(Contexts& contexts);
  bool Filter(GameEntity& chest) const override {
    return chest.gettingPulled() && chest.isChest() && chest.gettingDestroyed();
  }
  void React(const std::vector<GameEntity*>& chests) override;

 private:
  GameStateContext& state;
};
