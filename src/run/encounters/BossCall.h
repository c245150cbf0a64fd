#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// A hero who stands on the altar for three seconds calls its boss; if he steps off, he has to begin again.

class BossEncounterEnterSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit BossEncounterEnterSystem(Contexts& contexts);
  bool Filter(GameEntity& zone) const override { return zone.isCallingBoss(); }
  void React(const std::vector<GameEntity*>& zones) override;

 private:
  GameStateContext& state;
};

class CallingBossSystem final : public ecs::System {
 public:
  explicit CallingBossSystem(Contexts& contexts);
  void Execute() override;

 private:
  void Call(GameEntity& zone) const;

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> calling;
};

class BossEncounterExitSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit BossEncounterExitSystem(Contexts& contexts);
  bool Filter(GameEntity& zone) const override {
    return zone.isEnabled() && !zone.isCallingBoss() && zone.hasStartTime();
  }
  void React(const std::vector<GameEntity*>& zones) override;

 private:
  GameContext& game;
};

// Once the called boss has fallen, the encounter is over.
class EncounterBossKillSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit EncounterBossKillSystem(Contexts& contexts);
  bool Filter(GameEntity& boss) const override { return boss.isBoss() && boss.isBossEncounter(); }
  void React(const std::vector<GameEntity*>& bosses) override;
};
