#pragma once
#include <array>

// Throws unless a run that has just ended has paid what its results tell, once, and at least what he had gathered.
// `purse` and `accountLevel` are from before: a new level pays, too.
void ExpectPaid(float purse, float gathered, int accountLevel);

// Rules that hold in every run at any moment.
class RunSense {
 public:
  void Look();  // after each frame; throws what is wrong

 private:
  void LookAtHero();
  void LookAtBosses();
  void LookAtEnd();

  using Means = std::array<float, 5>;  // to get up: tokens, gems, adverts of a run and of a boss rush, lives
  static Means MeansNow();

  Means means{};
  bool wasCalled = false;          // whether an altar called the last boss
  bool hasPaid = false;            // whether he has paid since he fell
  int revives = -1;                // revives so far; -1: not known yet
  float purse = 0, collected = 0;  // gold in his purse, and gold of the run
  int accountLevel = 0, wave = 0;
  bool isOver = false;
  float sinceBoss = 0;  // seconds of the run without one
};
