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
  // behind it: "FROSTBOLT:6,TORNADO"; a perk is what he brings along, with its value: "Boot3_1,OverchargeDuration:9".
  // An `UltiType` brings the hero who has it, with so many stars: "SonicLance:5"; a `PowerupKind` lies around him:
  // "Magnet*5". A crowd comes where nobody else is named. Empty in a usual run.
  static inline engine::Static<std::string> wanted{""};

  static void ChooseHero();  // before a run is loaded

  explicit Trial(Contexts& contexts);
  void Execute() override;

 private:
  struct Word {
    explicit Word(std::string_view text);  // "wolf:LASER*3"
    std::string_view name, detail;
    int number = 1;
    float Value() const;  // of the detail
  };
  // What a word can mean. Each takes what it knows and leaves the rest to the next, by returning false.
  using Kind = bool (Trial::*)(const Word&);
  static const Kind kKinds[];

  void Begin();
  void Take(const Word& word);
  bool Teach(const Word& spell);
  bool GivePerk(const Word& perk);
  bool Charge(const Word& ulti);
  bool DropChests(const Word& chest);
  bool Lay(const Word& pickup);
  bool Build(const Word& encounter);
  bool Send(const Word& enemy);
  void GatherCrowd();
  void End();

  GameContext& game;
  GameStateContext& state;
  ecs::GroupOf<GameEntity> ending;
  bool hasBegun = false;
  float end = 0;
  bool hasOthers = false, hasCrowd = false;
  int levelOfSpells = 0;  // the highest level that the trial gives a spell
};
