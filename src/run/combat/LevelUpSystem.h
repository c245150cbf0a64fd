#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "run/waves/Difficulty.h"

// Turns the hero's experience into levels.
class LevelUpSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  static constexpr int kXpOfLevel = EntityUtils::kXpOfLevel;
  static constexpr int kMostLevel = 999;  // no run gets near it: it limits what a damaged save can ask for

  explicit LevelUpSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return entity.isPlayer() && entity.hasXpAmount() && entity.hasLevel() && !entity.isLevelupBlocked();
  }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  GameContext& game;
};

// The hero gets no more levels once the last boss has fallen, or any boss of a boss rush.
class BlockLevelupSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit BlockLevelupSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.isBoss(); }
  void React(const std::vector<GameEntity*>& bosses) override;

 private:
  Contexts& contexts;
};
