#pragma once
#include "run/bosses/BossKills.h"
#include "run/state/PowerupKind.h"

// A boss of the stage leaves pickups for the hero: they fly out around the place where it died.
class BossDropSystem : public BossKill {
 public:
  bool Filter(GameEntity& boss) const final { return IsOfStage(boss); }
  void React(const std::vector<GameEntity*>& bosses) final;

 protected:
  using BossKill::BossKill;
  // Drops a pickup so far from the boss, in that direction.
  GameEntity& Drop(const GameEntity& boss, PowerupKind kind, engine::Vec2 way, float distance) const;

 private:
  virtual void Leave(const GameEntity& boss, const GameStateEntity& wave) const = 0;
};

// A magnet, which pulls in all gems, falls below the boss, to the right.
class MagnetSpawnSystem final : public BossDropSystem {
 public:
  explicit MagnetSpawnSystem(Contexts& contexts) : BossDropSystem(contexts) {}

 private:
  void Leave(const GameEntity& boss, const GameStateEntity& wave) const override;
};

// A potion falls below the boss, to the left.
class HealthSpawnSystem final : public BossDropSystem {
 public:
  explicit HealthSpawnSystem(Contexts& contexts) : BossDropSystem(contexts) {}

 private:
  void Leave(const GameEntity& boss, const GameStateEntity& wave) const override;
};

// Coins fall all around the boss. Those of the last boss fly to the hero by themselves.
class GoldSpawnSystem final : public BossDropSystem {
 public:
  explicit GoldSpawnSystem(Contexts& contexts) : BossDropSystem(contexts) {}

 private:
  void Leave(const GameEntity& boss, const GameStateEntity& wave) const override;
};
