#pragma once
#include "run/bosses/BossKills.h"
#include "run/state/PowerupKind.h"

// What a boss of the stage leaves for the hero flies out around the place of his end.
class BossDropSystem : public BossKill {
 public:
  bool Filter(GameEntity& boss) const final { return IsOfStage(boss); }
  void React(const std::vector<GameEntity*>& bosses) final;

 protected:
  using BossKill::BossKill;
  // In that direction, so far from him.
  GameEntity& Drop(const GameEntity& boss, PowerupKind kind, engine::Vec2 way, float distance) const;

 private:
  virtual void Leave(const GameEntity& boss, const GameStateEntity& wave) const = 0;
};

// For all gems that lie about: below him, to the right.
class MagnetSpawnSystem final : public BossDropSystem {
 public:
  explicit MagnetSpawnSystem(Contexts& contexts) : BossDropSystem(contexts) {}

 private:
  void Leave(const GameEntity& boss, const GameStateEntity& wave) const override;
};

// A potion, below him, to the left.
class HealthSpawnSystem final : public BossDropSystem {
 public:
  explicit HealthSpawnSystem(Contexts& contexts) : BossDropSystem(contexts) {}

 private:
  void Leave(const GameEntity& boss, const GameStateEntity& wave) const override;
};

// Coins, all around. Those of the last boss come to the hero by themselves.
class GoldSpawnSystem final : public BossDropSystem {
 public:
  explicit GoldSpawnSystem(Contexts& contexts) : BossDropSystem(contexts) {}

 private:
  void Leave(const GameEntity& boss, const GameStateEntity& wave) const override;
};
