#pragma once
#include <optional>

#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "player/config/RemoteFeatures.h"

void MakeCage(GameEntity& cage, float size, bool isRound = false);  // walls that hold a boss and the hero

// A boss enters as soon as its look is there: it falls into the middle of the cage that rises around it and the hero. A
// boss that an encounter has called lands beside the hero, without a cage.
class BossSpawnSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit BossSpawnSystem(Contexts& contexts);
  bool Filter(GameEntity& boss) const override { return boss.hasEnemyData() && boss.isBoss() && boss.hasView(); }
  void React(const std::vector<GameEntity*>& bosses) override;

 private:
  GameEntity& AddEntrance(const GameEntity& boss) const;
  engine::Vec3 AddCage() const;

  GameContext& game;
  GameStateContext& state;
  const std::optional<BossRushDataSetting> rush;
};
