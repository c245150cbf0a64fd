#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// In some waves flocks cross the screen, one after another: chance decides how many as the wave begins.
class SwarmInitSystem final : public ecs::ReactiveSystem<GameStateEntity> {
 public:
  explicit SwarmInitSystem(Contexts& contexts);
  bool Filter(GameStateEntity& entity) const override { return entity.hasWave(); }
  void React(const std::vector<GameStateEntity*>& waves) override;

 private:
  void Begin() const;

  GameStateContext& state;
  ecs::GroupOf<GameStateEntity> planned;
};

class SwarmSpawnSystem final : public ecs::System {
 public:
  explicit SwarmSpawnSystem(Contexts& contexts);
  void Execute() override;

 private:
  void SendFlock() const;
  engine::Vec3 ChooseCentre() const;

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameStateEntity> swarms;
};
