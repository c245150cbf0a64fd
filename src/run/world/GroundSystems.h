#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Ground and corridors are endless: pieces that the hero leaves behind are put ahead of him.
constexpr float kChunkSize = 75;
constexpr float kPieceOfClosedWall = 5;

// Moves the four pieces of ground, which lie two by two.
class GroundMovementSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit GroundMovementSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.isPlayer() && entity.hasPosition(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  void FindCurrent(engine::Vec2 hero);
  GameContext& game;
  ecs::GroupOf<GameEntity> chunks;
};

// Moves the three pieces of a corridor, which lie in a row. A closed arena stays where it is.
class WallMovementSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit WallMovementSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.isPlayer() && entity.hasPosition(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> middle, top, bottom, physics;
};

// Puts the walls as far apart as the arena is wide, once all of them have loaded.
class WallSizeSystem : public ecs::System {
 public:
  void Execute() final;

 protected:
  enum class Axis { Width, Height };
  WallSizeSystem(Contexts& contexts, Axis axis);

 private:
  void PlacePhysics(float half);
  GameContext& game;
  const bool isWidth;
  ecs::GroupOf<GameEntity> sizes, pieces, physics;
  float placed = -1;  // half the size for which the walls were placed
};
class UpdateWallWidthSystem final : public WallSizeSystem {
 public:
  explicit UpdateWallWidthSystem(Contexts& contexts) : WallSizeSystem(contexts, Axis::Width) {}
};
class UpdateWallHeightSystem final : public WallSizeSystem {
 public:
  explicit UpdateWallHeightSystem(Contexts& contexts) : WallSizeSystem(contexts, Axis::Height) {}
};
