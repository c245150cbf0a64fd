#pragma once
#include <optional>

#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "run/world/EnemyTargeter.h"
#include "run/world/Walls.h"

namespace engine {
class SceneObject;
}

// Begins the movement of a frame with what physics has done: where everybody is, how far from the hero, who is near and
// who is out of sight. Enemies that were left behind are brought back; spells find their targets in the list made here.
class SyncPositionSystem final : public ecs::System {
 public:
  explicit SyncPositionSystem(Contexts& contexts);
  void Execute() override;
  void HandleCloseEnemy(GameEntity& entity, int limit);

 private:
  // Of the whole pass.
  struct View {
    engine::Vec3 hero{0}, camera{0};
    engine::Vec2 forward{0}, right{0};  // where the hero looks
    engine::Vec2 bounds{0};
    std::optional<Wall> cage;  // around a boss and the hero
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

// A box that is nearer than all enemies is the closest target.
class ContainerTargetingSystem final : public ecs::System {
 public:
  explicit ContainerTargetingSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> containers;
};
