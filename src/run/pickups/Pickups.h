#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "run/state/PowerupKind.h"

// What helps the hero as soon as he takes it. A pickup lies there until he comes near, then flies to him (PullSystems).
namespace Pickups {

constexpr float kRoom = 1;  // between a pickup and a wall: the hero gets nothing that lies beyond

// A new pickup, or one of a continued run. It needs its `Position`, too.
void Make(GameEntity& pickup, PowerupKind kind, int gold = 1);
// The pickup flies out of `from` and lands at `to`, or as near as the hero can get.
void Throw(GameEntity& pickup, engine::Vec3 from, engine::Vec3 to);
void PullLater(GameEntity& pickup);  // it flies to the hero by itself, after a moment

}  // namespace Pickups

// Gives the hero what a pickup holds once it has reached him.
class PowerupHitSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit PowerupHitSystem(Contexts& contexts);
  bool Filter(GameEntity& pickup) const override {
    return pickup.gettingPulled() && pickup.isPowerup() && pickup.gettingDestroyed();
  }
  void React(const std::vector<GameEntity*>& pickups) override;

 private:
  void Take(const GameEntity& pickup) const;
  void Heal() const;
  void RaiseWeapon() const;
  void Collect(GameEntity& pickup) const;

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> gems, weapons;
};

// Only runs of older versions still have keys.
class KeyHitSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit KeyHitSystem(Contexts& contexts);
  bool Filter(GameEntity& key) const override { return key.gettingPulled() && key.hasKey() && key.gettingDestroyed(); }
  void React(const std::vector<GameEntity*>& keys) override;

 private:
  GameStateContext& state;
};

// Pickups that fly to the hero by themselves: the run is over before he could fetch them.
class DelayedPullSystem : public ecs::System {
 public:
  void Execute() override;

 protected:
  DelayedPullSystem(Contexts& contexts, ecs::MatcherOf<GameEntity> kind);

 private:
  GameStateContext& state;
  ecs::GroupOf<GameEntity> waiting;
};
class GoldDelayedPullSystem final : public DelayedPullSystem {
 public:
  explicit GoldDelayedPullSystem(Contexts& contexts) : DelayedPullSystem(contexts, GameMatcher::Gold) {}
};
class EventCollectableDelayedPullSystem final : public DelayedPullSystem {
 public:
  explicit EventCollectableDelayedPullSystem(Contexts& contexts)
      : DelayedPullSystem(contexts, GameMatcher::EventCollectable) {}
};
