#pragma once
#include <vector>

#include "menu/races/RaceConfig.h"

// Whole races of somebody who plays in a certain way, with the same opponents as in the game and in no time.
struct SimulatedRace {
  const TournamentConfigData& config;
  double hours = 72;  // how long the event lasts, from six in the morning on

  double runsPerDay = 8;
  float power = 1;               // the player's attack, divided by what his stage asks in the end
  double wave = 90;              // which he reaches in a run
  int joins = 0;                 // on which day, from 0
  int looksEvery = 0;            // opens the board so often besides, in minutes; 0: never
  bool playsThroughEnd = false;  // through the last night until an hour before the end

  struct Result {
    int place = 0;              // from 1
    int passed = 0;             // how many overtook him after his last run
    int best = 0, weakest = 0;  // among the opponents, a day after joining
    int total = 0;
  };
  Result Play() const;  // draws from engine::Random

  // So many races, sorted by place.
  std::vector<Result> PlayMany(int count) const;

 private:
  int CollectInRun() const;
};
