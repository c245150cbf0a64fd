#pragma once
#include <string>
#include <vector>

#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "engine/core/Static.h"
#include "player/skills/EntityUtils.h"

struct StageData;
struct WallInfo;

// Builds the world that a run begins with: its counters, the hero's ultimate, ground and walls, and an entity for each
// skill that he may learn. All that it needs was loaded before.
class BootstrapSystem final : public ecs::System {
 public:
  static inline engine::Static<bool> ready{false};  // the world stands; screens wait for that

  explicit BootstrapSystem(Contexts& contexts)
      : game(contexts.game), state(contexts.gameState), config(contexts.config) {
    ready = false;
  }
  void Initialize() override;

  struct SkillNames {
    std::vector<std::string> active, evolved, passive;
  };
  static SkillNames AllSkills();  // that a run may have: the ids of their definitions

 private:
  void CreateState(int stage);
  void SetBuffs();
  void FindSoundSources();
  void CreateUlti();
  void CreateGround(const StageData& stage);
  void HandleWall(const WallInfo& wall, const StageData& stage);
  void CreateCorridor(engine::Vec3 middle, engine::Vec3 step, const engine::AssetRef& piece);
  void CreateClosedWalls(const WallInfo& wall, const engine::AssetRef& piece);
  void CreateSkills();

  GameEntity* CreateActiveSkill(SkillType skillType, SkillCategory skillCategory, bool isInitial);
  void CreateEvolveSkill(SkillType skillType, const GameEntity* skillX, const GameEntity* skillY);
  void CreatePassiveSkill(const char* skillName);

  GameContext& game;
  GameStateContext& state;
  ConfigContext& config;
  engine::Vec3 start{0};  // the piece of ground that the hero stands on
};
