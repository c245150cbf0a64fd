#pragma once
#include "engine/core/Random.h"
#include "run/Kills.h"

// What players do at home between two runs: open chests, fuse gear, buy levels and talents, claim rewards, join races.
// Each time a few things, or they would never play.
class Errands {
 public:
  // With `wanted` he only does what leads to that moment.
  Errands(engine::RandomGenerator& random, Kills::Moment wanted) : random(random), wanted(wanted) {}

  static void BeginSeason();  // a season of the pass runs; call it as the game has begun
  static void BeginWeeks();   // quests of the week and of the first week listen, beside the achievements: 79 in all
  void Go(bool isAtHome);     // before each frame
  // The race that he takes part in goes on; call it at the start. False: it has paid twice.
  static bool Begin();
  bool HasDone(Kills::Moment errand) const { return last == errand; }  // whether that was the last errand

 private:
  engine::RandomGenerator& random;
  const Kills::Moment wanted;
  Kills::Moment last = Kills::Moment::count;
  int done = 0;  // errands since he came home
};
