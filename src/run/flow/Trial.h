#pragma once
#include <string>

#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "engine/core/Static.h"
#include "player/skills/SkillTypes.h"
#include "run/state/Encounters.h"

// A run with nothing but the enemies, spells and things that `wanted` names (`./play --trial`, see the README). An
// enemy that does something when it dies, is killed after a while.
class Trial final : public ecs::System {
 public:
  // Words for what comes, separated by commas. A kind of `assets/enemies/kinds`, and how many: "wolf,walker*10". A
  // boss, and the only one of its `skills` or basic attacks that it uses: "boss-demon:LASER". An `EncounterType`, the
  // place that a map leads to: "GUARDIAN". "CHEST" at the hero's feet. A `SkillType` that the hero casts, and its
  // level: "FROSTBOLT:6". A perk and its value: "Boot3_1,OverchargeDuration:9". An `UltiType` and its stars:
  // "SonicLance:5". A `PowerupKind` around the hero, "Magnet*5", or what an event lets players collect, "clover*5".
  // Without enemies or places a crowd comes. Empty in a usual run.
  static inline engine::Static<std::string> wanted{""};

  static void ChooseHero();  // call it before a run is loaded

  explicit Trial(Contexts& contexts);
  void Execute() override;

 private:
  struct Word {
    explicit Word(std::string_view text);  // takes a word such as "wolf:LASER*3" apart
    std::string_view name, detail;
    int number = 1;
    float Value() const;  // `detail` as a number; 1 if there is none
  };
  // What a word can mean. Each function handles the words that it knows, and returns false for others.
  using Kind = bool (Trial::*)(const Word&);
  static const Kind kKinds[];

  void Begin();
  void Take(const Word& word);
  bool Teach(const Word& spell);
  bool GivePerk(const Word& perk);
  bool Charge(const Word& ulti);
  bool DropChests(const Word& chest);
  bool Lay(const Word& pickup);
  bool LayForEvent(const Word& thing);
  GameEntity& AddNear();  // for what lies about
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
