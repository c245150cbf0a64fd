#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

struct StageData;
struct WallInfo;

// Builds the world that a run begins with: its counters, the hero's ultimate, ground and walls, and an entity for each
// skill that the hero may learn. All assets have been loaded before.
class BootstrapSystem final : public ecs::System {
 public:
  explicit BootstrapSystem(Contexts& contexts) : contexts(contexts), game(contexts.game), state(contexts.gameState) {}
  void Initialize() override;

 private:
  void CreateState(int stage);
  void SetBuffs();
  void FindSoundSources();
  void CreateUlti();
  void CreateGround(const StageData& stage);
  void HandleWall(const WallInfo& wall, const StageData& stage);
  void CreateCorridor(engine::Vec3 middle, engine::Vec3 step, const engine::AssetRef& piece);
  void CreateClosedWalls(const WallInfo& wall, const engine::AssetRef& piece);

  Contexts& contexts;
  GameContext& game;
  GameStateContext& state;
  engine::Vec3 start{0};  // the middle of the ground that the hero stands on
};
