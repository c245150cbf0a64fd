#pragma once
#include <tuple>

// What holds in every run at any moment, whoever plays it and whatever happens to the game meanwhile.
class RunSense {
 public:
  void Look();  // after each frame; throws what is wrong

 private:
  void LookAtHero();
  void LookAtBosses();
  void LookAtEnd();

  using Means = std::tuple<int, float, int, int>;  // tokens, gems, adverts and lives
  static Means MeansToGetUp();

  Means means;
  int revives = -1;                // not known yet
  float purse = 0, collected = 0;  // gold
  int accountLevel = 0, wave = 0;
  bool isOver = false;
  float sinceBoss = 0;  // seconds of the run without one
};
