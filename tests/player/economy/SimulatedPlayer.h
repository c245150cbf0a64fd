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
    double attack = 0;                 // his attack then
    double gain = 0;                   // percent of attack or health that the gold of three runs buys
    double runGold = 0;                // gold that a run on the stage before paid
    double idleRuns = 0;               // what a day of idling pays, in runs
    double packRuns = 0;               // what the free packs of a day pay, in runs
    double blueprints = 0, runes = 0;  // how many were gained for each one used
  };
  std::vector<Stage> stages;
  std::vector<int> heroDays;                        // when each hero joined
  std::vector<int> purchases;                       // how many purchases he made each day
  std::map<ChestKind, std::vector<int>> chestDays;  // the days on which he opened each kind

  // The expected end of a fight on that stage: the last wave (90 when he wins) and the gold.
  struct Fight {
    int wave, gold;
  };
  static Fight FightOn(int stage);

  // With adverts: takes every chest and all energy that they give, around the clock.
  explicit SimulatedPlayer(int runsPerDay, bool watchesAdverts = false)
      : runsPerDay(runsPerDay), watchesAdverts(watchesAdverts) {}
  bool earnsIdly = true;      // whether he is paid for idling each night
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
  int run = 0, day = 0, energy = 0;  // energy: gained by adverts
  double goldOfRuns = 0, runsOfStage = 0;
};
