#pragma once
#include <string>
#include <vector>

// What a run is to be played with, so that many of them together have had every fusion.
struct Plan {
  int stage, seed;
  std::string pair;  // what two spells become

  // `count` for each of these stages. Each has whichever pair of its stage was least planned so far, in the order in
  // which stages bring them.
  static std::vector<Plan> Make(int first, int last, int count);
};
