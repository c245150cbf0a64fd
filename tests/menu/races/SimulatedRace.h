#pragma once
#include <vector>

#include "menu/races/RaceConfig.h"

// Whole races or shared goals of somebody who plays in a certain way, with the same opponents as in the game and in no
// time. He comes home a few times a day and makes some runs in a row.
struct SimulatedRace {
  const CollectableEventConfig& config;
  const AIConfig& aiConfig;
  float multiplier = 1;  // of opponents' pace
  double hours = 72;     // how long the event lasts, from six in the morning on

  int runsPerDay = 8;
  double wave = 90;              // which he reaches in a run
  int joins = 0;                 // on which day, from 0
  int looksEvery = 0;            // opens the board so often besides, in minutes; 0: never
  double looksFor = 0.5;         // hours after a run
  bool playsThroughEnd = false;  // through the last night until an hour before the end

  struct Result {
    int place = 0;                 // from 1
    int passed = 0;                // how many overtook him after his last run
    int best = 0, weakest = 0;     // among the opponents, a day after joining
    int total = 0, ofAll = 0;      // what he has collected, and everybody
    int firstEvening = 0;          // what everybody had then
    int visits = 0, restless = 0;  // how often he came home, and had others changed places among themselves meanwhile
  };
  Result Play() const;  // draws from engine::Random

  // So many races, sorted by place.
  std::vector<Result> PlayMany(int count) const;

  int CollectInRun() const;

 private:
  std::vector<double> RunsBegin() const;
  double RunLength() const;
};
