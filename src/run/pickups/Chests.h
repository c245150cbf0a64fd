#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// A chest of skills: the hero runs into it, it flies to him, and the slot machine opens. One stays where it fell until
// then, also in a continued run.
namespace SkillChests {

constexpr int kRichWave = 32;  // from this one on none holds a single level

// One that falls to its `Position`, at once or when it is shown.
void Make(GameEntity& chest, bool isRich, bool isShown = true);
void Show(GameEntity& chest);

}  // namespace SkillChests

// The last elite of a group leaves one, and each boss.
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

// That of a boss falls in the light of his end (`boss-death` in assets/run/visuals).
class ChestDelayedSpawnSystem final : public ecs::System {
 public:
  explicit ChestDelayedSpawnSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameStateContext& state;
  ecs::GroupOf<GameEntity> waiting;
};

// Those that still lie outside come in as a boss's cage rises: with the last boss the run ends.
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
