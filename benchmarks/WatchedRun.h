#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "player/heroes/HeroesData.h"

// What somebody notes who looks on while a run is played. Plain data, so that a process can hand it over.
struct WatchedRun {
  static constexpr int kFirst = -1;  // in place of a stage: a new player's first run
  static constexpr int kWaves = 90, kMostBosses = 8, kMostLevels = 80, kMostSpells = 32, kMostSeconds = 2400;
  static constexpr int kMostKinds = 40, kParts = 3;  // of a run, each up to a boss

  enum Role : char { Usual, Elites, Horde, Boss };

  struct Fight {
    float seconds, lost;  // lost: parts of his health
  };
  struct Spell {
    char name[32];
    double damage;
    float levelSeconds;  // how long he had it, each second as often as its level
  };
  struct Blows {
    char name[32];         // such as "Snake's puddle"
    float amount[kParts];  // in parts of his health, before his armour
  };

  bool isWon;
  float seconds;
  int wave, level, kills;  // in the end
  double attack, health;   // that he came with
  HeroType hero;
  float taken;                               // how many times his health
  float left;                                // the part of it that was left when the last boss fell
  float bears;                               // how many times as hard everybody may hit before he falls
  Role roles[kWaves];                        // of the stage's waves
  float hurt[kWaves];                        // the same, wave by wave
  int scares;                                // how often he had less than half of it
  float levels[kMostLevels], waves[kWaves];  // when each came; 0 where he didn't get so far
  int offers;                                // of cards; a reroll counts with the ones before
  char dull[kWaves];                         // of them those with passive skills alone, by their wave
  int lateCards, spentCards;                 // cards from wave 61 on, and how many of those are Wisdom or Magnet
  int fusedAt, fusedLevel;                   // the wave and his level when two spells became one; 0 if none did
  Fight fights[kMostBosses];                 // in the order in which they came
  Spell spells[kMostSpells];                 // all skills that he had, up to the first without a name
  char killers[120];                         // whose blows were the last
  Blows blows[kMostKinds];                   // in waves that bring nobody special; up to the first without a name
  uint16_t inSight[kMostSeconds];            // enemies, each second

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
