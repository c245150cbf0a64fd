#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "run/state/PowerupKind.h"

// What helps the hero as soon as he takes it. It lies there until he comes near, and then flies to him (PullSystems).
namespace Pickups {

constexpr float kRoom = 1;  // to a wall: beyond it the hero gets nothing

// A new one, or one of a continued run. It needs its `Position`, too.
void Make(GameEntity& pickup, PowerupKind kind, int gold = 1);
// It flies out of somebody's place and lands where the hero can get it.
void Throw(GameEntity& pickup, engine::Vec3 from, engine::Vec3 to);
void PullLater(GameEntity& pickup);  // by itself, after a moment

}  // namespace Pickups

// What he has taken is his: it has reached him.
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

// Keys come from runs of former versions only.
class KeyHitSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit KeyHitSystem(Contexts& contexts);
  bool Filter(GameEntity& key) const override { return key.gettingPulled() && key.hasKey() && key.gettingDestroyed(); }
  void React(const std::vector<GameEntity*>& keys) override;

 private:
  GameStateContext& state;
};

// Some needn't be fetched: the run is over before the hero could be there.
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
