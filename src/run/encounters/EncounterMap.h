#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Once in a run, from a certain wave on, an enemy that dies near the hero drops a map.
class DropMapSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit DropMapSystem(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override;
  void React(const std::vector<GameEntity*>& enemies) override;

 private:
  GameContext& game;
  GameStateContext& state;
};

// When the hero takes the map, the place that it leads to appears.
class EventMapHitSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit EventMapHitSystem(Contexts& contexts);
  bool Filter(GameEntity& map) const override { return map.isEventMap() && map.gettingDestroyed(); }
  void React(const std::vector<GameEntity*>& maps) override;

 private:
  engine::Vec3 ChoosePlace() const;

  GameContext& game;
  GameStateContext& state;
};
