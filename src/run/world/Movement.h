#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// What moves itself, in the order in which these act in a frame. Physics then carries the bodies on.

// Keeps what belongs on the hero at his place.
class FollowPlayerSystem final : public ecs::System {
 public:
  explicit FollowPlayerSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> followers;
};

// Enemies turn to the hero, and away from him when he is dead. They do so in a pause, too.
class EnemyDirectionSystem final : public ecs::System {
 public:
  explicit EnemyDirectionSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> enemies;
};

// Speed and direction become the body's velocity. The hero stands when he has no direction.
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

// A push, which takes the place of the walk and fades within a quarter of a second.
class KnockbackSystem final : public ecs::System {
 public:
  explicit KnockbackSystem(Contexts& contexts);
  void Execute() override;

 private:
  ecs::GroupOf<GameEntity> pushed;
};

// The field of a grid on which the hero is; boxes are placed by it.
class UpdateCoordinateSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit UpdateCoordinateSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.hasCoordinate() && entity.hasPosition(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  engine::Vec2 FieldSize() const;
  GameContext& game;
};

// He looks where he goes, and goes on looking there when he stands.
class PlayerRotationSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit PlayerRotationSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.isPlayer() && entity.hasDirection(); }
  void React(const std::vector<GameEntity*>& heroes) override;
};

// When the hero moved last: he walks as long as he has a direction, also with the thumb back in the ring's middle.
class PlayerMovementSystem final : public ecs::System {
 public:
  explicit PlayerMovementSystem(Contexts& contexts) : game(contexts.game), state(contexts.gameState) {}
  void Execute() override;

 private:
  GameContext& game;
  GameStateContext& state;
};

// Enemies that cast can't be pushed.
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

// Shots that were aimed at something higher or lower still fly along the ground, at their full speed.
class FixDirectionSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit FixDirectionSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.isProjectile() && entity.hasDirection(); }
  void React(const std::vector<GameEntity*>& shots) override;
};
