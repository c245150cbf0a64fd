#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Systems that move things, in the order in which they run in a frame. Physics then moves the bodies.

// Keeps spells and effects that follow the hero at his place.
class FollowPlayerSystem final : public ecs::System {
 public:
  explicit FollowPlayerSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> followers;
};

// Turns enemies to the hero, and away from him when he is dead. It does so in a pause, too.
class EnemyDirectionSystem final : public ecs::System {
 public:
  explicit EnemyDirectionSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> enemies;
};

// Turns speed and direction into the velocity of a body. A hero without a direction stands still.
class MoveRigidbodySystem final : public ecs::System {
 public:
  explicit MoveRigidbodySystem(Contexts& contexts);
  void Execute() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> movers;
};

class StopRigidbodySystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit StopRigidbodySystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasRigidbody() && !entity.hasDirection(); }
  void React(const std::vector<GameEntity*>& stopped) override;
};

// Pushes an enemy back: for a quarter of a second a fading push takes the place of its walk.
class KnockbackSystem final : public ecs::System {
 public:
  explicit KnockbackSystem(Contexts& contexts);
  void Execute() override;

 private:
  ecs::GroupOf<GameEntity> pushed;
};

// Tells in which field of a grid the hero is; boxes are placed by it.
class UpdateCoordinateSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit UpdateCoordinateSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasCoordinate() && entity.hasPosition(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  engine::Vec2 FieldSize() const;
  GameContext& game;
};

// The hero faces the way he walks, and keeps facing it when he stops.
class PlayerRotationSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit PlayerRotationSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.isPlayer() && entity.hasDirection(); }
  void React(const std::vector<GameEntity*>& heroes) override;
};

// Remembers when the hero last moved. He walks as long as he has a direction, even with the thumb back in the middle.
class PlayerMovementSystem final : public ecs::System {
 public:
  explicit PlayerMovementSystem(Contexts& contexts) : game(contexts.game), state(contexts.gameState) {}
  void Execute() override;

 private:
  GameContext& game;
  GameStateContext& state;
};

// Enemies can't be pushed while they cast.
class CastingSystemAdded final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit CastingSystemAdded(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasRigidbody() && entity.isCasting(); }
  void React(const std::vector<GameEntity*>& casters) override;
};
class CastingSystemRemoved final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit CastingSystemRemoved(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasRigidbody() && !entity.isCasting(); }
  void React(const std::vector<GameEntity*>& casters) override;
};

// Shots aimed at something higher or lower fly along the ground all the same, at full speed.
class FixDirectionSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit FixDirectionSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.isProjectile() && entity.hasDirection(); }
  void React(const std::vector<GameEntity*>& shots) override;
};
