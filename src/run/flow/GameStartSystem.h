#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "player/skills/SkillTypes.h"

struct BaseStats;

// Starts play once all is loaded: the hero gets what his gear, talents and heroes are worth, and a stored run goes on
// where it stopped.
class GameStartSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit GameStartSystem(Contexts& contexts);
  bool Filter(GameEntity& entity) const override { return entity.isGameStart(); }
  void React(const std::vector<GameEntity*>& triggers) override;

 private:
  void SetStats(GameEntity& hero, const BaseStats& stats) const;

  void Begin(GameEntity& hero);
  void AddInitialSkill();
  void ChooseSwarmWaves();
  void ApplyBuff(GameEntity& hero);

  GameContext& game;
  GameStateContext& state;
};
