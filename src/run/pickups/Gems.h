#pragma once
#include <optional>
#include <string>

#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "player/config/RemoteFeatures.h"

void PullGems();                                                   // all that lie about soon fly to the hero
void MakeGem(GameEntity& gem, const std::string& look, float xp);  // a new one, or one of a continued run

// An enemy's end pays a part of its experience at once and leaves the rest as a gem.
class SpawnXPGemSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit SpawnXPGemSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return entity.isEnemy() && entity.gettingDestroyed() && entity.hasXpAmount() && entity.xpAmount().value > 0;
  }
  void React(const std::vector<GameEntity*>& entities) override;

 private:
  float PayAtOnce(float xp) const;  // pays a part without a gem, and tells what is left
  void Drop(const GameEntity& enemy, float xp);
  float TakeOneAway() const;  // takes a gem that lies about, and tells what it was worth

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> lying, elites;
  const std::optional<BossRushDataSetting> rush;
};

// The hero gets what a gem holds when it has reached him.
class XPHitSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit XPHitSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override {
    return entity.isXp() && entity.gettingPulled() && entity.gettingDestroyed() && entity.hasXpAmount();
  }
  void React(const std::vector<GameEntity*>& gems) override;

 private:
  GameContext& game;
};

// A new player's first gems are large.
class TutorialXpScalerSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit TutorialXpScalerSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.isXp() && entity.hasXpAmount() && entity.hasVisual(); }
  void React(const std::vector<GameEntity*>& gems) override;

 private:
  GameStateContext& state;
};
