#pragma once
#include <map>
#include <vector>

#include "player/rewards/Chests.h"

// Somebody who plays so many runs a day, spends well and never pays. He plays with the game's own records; only his
// fights are reckoned: he passes each wave that asks for no more attack and health than he has.
class SimulatedPlayer {
 public:
  struct Stage {
    int run = 0, day = 0;              // when he reached it
    double attack = 0;                 // then
    double gain = 0;                   // percent more attack or health that the gold of three runs buys
    double runGold = 0;                // what a run of the stage before paid
    double idleRuns = 0;               // what a day of idling pays, in runs
    double packRuns = 0;               // and the free packs of a day
    double blueprints = 0, runes = 0;  // how many he has got for each that he has used
  };
  std::vector<Stage> stages;
  std::vector<int> heroDays;                        // when each hero joined
  std::vector<int> purchases;                       // of each day
  std::map<ChestKind, std::vector<int>> chestDays;  // when he opened each

  // How his fight on that stage would end: the wave that he reaches, 90 when he wins, and the gold that he picks up.
  struct Fight {
    int wave, gold;
  };
  static Fight FightOn(int stage);

  // One who watches adverts takes every chest and all energy that they give, around the clock.
  explicit SimulatedPlayer(int runsPerDay, bool watchesAdverts = false)
      : runsPerDay(runsPerDay), watchesAdverts(watchesAdverts) {}
  bool earnsIdly = true;      // each night, as the menu will once let him
  bool playsMore = true;      // with the energy that adverts give
  bool savesUp = true;        // for what makes him strongest; most people buy what they can pay already, and rather two
                              // cheap things than a dear one that gives as much
  bool changesHeroes = true;  // for whoever can become strongest; who only follows what calls him keeps his own
  void Play(int days);
  void Reach(int stage);  // counted from 0; he stops in the middle of a day

 private:
  void PlayRun();
  void EndDay();
  void WatchAdverts(int round);
  void OpenChests();
  void OpenWithKeys(ChestKind kind);
  void Count(ChestKind kind, int amount);
  void UseHeroes();
  void UseGear();
  void Spend();
  struct Purchase;
  // Felt: attack or health, no mere step towards them.
  Purchase BestPurchase(bool isFelt, float mostGold) const;

  int runsPerDay;
  bool watchesAdverts;
  int run = 0, day = 0, energy = 0;  // of adverts
  double goldOfRuns = 0, runsOfStage = 0;
};
