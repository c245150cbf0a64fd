#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "player/heroes/HeroesData.h"

// Observations of a run. Plain data, so that a process can hand them over.
struct WatchedRun {
  static constexpr int kFirst = -1;  // in place of a stage: a new player's first run
  static constexpr int kWaves = 90, kMostBosses = 8, kMostLevels = 80, kMostSpells = 32, kMostSeconds = 2400;
  static constexpr int kMostKinds = 40, kParts = 3;  // a run has three parts, each up to a boss

  enum Role : char { Usual, Elites, Horde, Boss };

  struct Fight {
    float seconds, lost;  // lost: part of the hero's health
  };
  struct Spell {
    char name[32];
    double damage;
    float levelSeconds;  // seconds that he had it, times its level
  };
  struct Blows {
    char name[32];         // such as "Snake's puddle"
    float amount[kParts];  // damage before armour, in parts of the hero's health
  };

  bool isSpared;  // set before a run: he never falls, so that each run tells of all waves
  bool isWon;
  float seconds;
  int wave, level, kills;  // values at the end
  double attack, health;   // attack and health at the start
  HeroType hero;
  float taken;                                     // damage taken, as a multiple of his health
  float left;                                      // the part of his health that was left when the last boss fell
  float bears;                                     // how many times as hard everybody may hit before he falls
  Role roles[kWaves];                              // of the stage's waves
  float hurt[kWaves];                              // lost health by wave, in parts of the whole
  float lost[kMostSeconds], healed[kMostSeconds];  // parts of his health, each second
  float toElites[kMostSeconds];                    // the part of what he lost then that elites took
  int scares;                                      // how often he had less than half of his health
  float lowest[kParts];                            // the least part of his health that he had in usual waves and hordes
  float levels[kMostLevels], waves[kWaves];        // when each level and wave came; 0 if it never did
  int offers;                                      // of cards; a reroll counts with the ones before
  char dull[kWaves];                               // offers of passive skills alone, by wave
  int lateCards, spentCards;                       // cards from wave 61 on, and how many of those are Wisdom or Magnet
  int fusedAt, fusedLevel;                         // the wave and his level when two spells became one; 0 if none did
  Fight fights[kMostBosses];                       // in the order of the bosses
  Spell spells[kMostSpells];                       // all skills of the hero; an empty name ends the list
  char killers[120];                               // whose blows came last
  Blows blows[kMostKinds];                         // in waves that bring nobody special; up to the first without a name
  uint16_t inSight[kMostSeconds];                  // enemies on the screen, each second

  // One run of `./bench balance`, without getting up again: by a manner of the pilot, with the gear of the stage's
  // time. `favourites` are skills that he takes whenever he can, `weapon` an id of assets/items/ItemSettings: that one
  // in place of his own, and as good.
  void Play(int stage, const std::string& manner, int seed, const std::vector<std::string>& favourites = {},
            const std::string& weapon = "");
  // Only the waves from that one up to the next boss, with the levels of that time.
  void PlayFrom(int firstWave, int stage, const std::string& manner, int seed);

 private:
  void NoteStats();
};
