#pragma once
#include <string>

#include "ecs/Contexts.h"
#include "ecs/System.h"

// What a live event lets players collect in runs (`ActiveEvents::Collectables`). Enemies carry it, and drop it when
// they die near the hero.
namespace Collectables {

void Make(GameEntity& collectable, const std::string& key, const engine::AssetRef& look);  // needs a `Position`, too

}  // namespace Collectables

// Each elite and boss carries some collectables.
class ComponentEventCollectableSpawnSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit ComponentEventCollectableSpawnSystem(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override {
    return (enemy.isElite() || enemy.isBoss()) && !enemy.hasEventCollectableDropper();
  }
  void React(const std::vector<GameEntity*>& enemies) override;

 private:
  const float multiplier;
};

// Every few waves the enemies who live then share a batch of collectables.
class WaveEventCollectableSpawnSystem final : public ecs::ReactiveSystem<GameStateEntity> {
 public:
  explicit WaveEventCollectableSpawnSystem(Contexts& contexts);
  bool Filter(GameStateEntity& entity) const override { return entity.hasWave() && !state.hasTutorial(); }
  void React(const std::vector<GameStateEntity*>& waves) override;

 private:
  using Amounts = engine::Map<std::string, int>;
  Amounts BeginCooldowns() const;
  void Share(Amounts batch) const;

  GameStateContext& state;
  ecs::GroupOf<GameEntity> living;
  const float multiplier;
};

class DropEventCollectableSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit DropEventCollectableSystem(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override;
  void React(const std::vector<GameEntity*>& enemies) override;

 private:
  void Drop(const GameEntity& enemy, const std::string& key, int amount) const;
  engine::Vec3 Aside(const GameEntity& enemy) const;  // from the enemy to where its collectable falls

  GameContext& game;
  GameStateContext& state;
};
