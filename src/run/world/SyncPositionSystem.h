#pragma once
#include <optional>

#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "run/world/EnemyTargeter.h"
#include "run/world/Walls.h"

namespace engine {
class SceneObject;
}

// Begins a frame with the results of physics: where everything is, how far from the hero, what is near or out of sight.
// Enemies that were left behind are brought back, and the close ones are listed: spells choose targets from that list.
class SyncPositionSystem final : public ecs::System {
 public:
  explicit SyncPositionSystem(Contexts& contexts);
  void Execute() override;
  void HandleCloseEnemy(GameEntity& entity, int limit);

 private:
  // What is the same for all entities in this frame.
  struct View {
    engine::Vec3 hero{0}, camera{0};
    engine::Vec2 forward{0}, right{0};  // where the hero faces
    engine::Vec2 bounds{0};
    std::optional<Wall> cage;  // the cage around a boss and the hero, if there is one
    float now = 0;
  };

  void BeginList();
  View Look(const GameEntity& hero) const;
  void Sync(GameEntity& entity);
  void Measure(GameEntity& entity, engine::Vec3 way);
  void SlowInAura(GameEntity& shot, engine::Vec3 place);
  void See(GameEntity& entity, engine::Vec3 place);
  void AddClosePerks(GameEntity& enemy, float distance);
  void AddToList(GameEntity& entity, int limit);
  bool IsLeftBehind(const GameEntity& enemy, engine::Vec3 place) const;
  void BringBack(GameEntity& enemy, engine::Vec3 place);
  void UpdateRange(GameEntity& enemy);
  void UpdateClosest(GameEntity& enemy);
  engine::Vec3 FindNewPlace();

  Contexts& contexts;
  GameContext& game;
  ecs::GroupOf<GameEntity> moving;
  EnemyTargeter::List list, lastList;
  View view;
};

// Makes a box the closest target when it is nearer than all enemies.
class ContainerTargetingSystem final : public ecs::System {
 public:
  explicit ContainerTargetingSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> containers;
};
