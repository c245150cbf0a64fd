#pragma once
#include <string>

#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "engine/core/Static.h"
#include "player/skills/SkillTypes.h"
#include "run/state/Encounters.h"

// A run in which only those come whom somebody wants to look at (`./play --trial`, see the README). The hero casts
// nothing but the spells that are named; an enemy that does something at its end, ends after a while.
class Trial final : public ecs::System {
 public:
  // Kinds of `assets/enemies/kinds`, and how many of each: "wolf,walker*10". Behind a boss stands the only thing that
  // it does, of its `skills` or its `basicAttack`: "boss-demon:LASER". Also what a map leads to, an `EncounterType`:
  // "GUARDIAN", and "CHEST", one at the hero's feet. A `SkillType` is what the hero casts, at its first level or that
  // behind it: "FROSTBOLT:6,TORNADO". An `UltiType` brings the hero who has it, with so many stars: "SonicLance:5".
  // Spells and ultimates alone bring a crowd along. Empty in a usual run.
  static inline engine::Static<std::string> wanted{""};

  static void ChooseHero();  // before a run is loaded

  explicit Trial(Contexts& contexts);
  void Execute() override;

 private:
  void Begin();
  void Send(std::string_view kind, int number);
  void Teach(SkillType spell, std::string_view level);
  void GatherCrowd();
  void DropChests(int number);
  void Build(EncounterType type);
  void End();

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> ending;
  bool hasBegun = false;
  float end = 0;
  bool hasOthers = false, hasCrowd = false;  // than spells
  int levelOfSpells = 0;                     // the highest
};
