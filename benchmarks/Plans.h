#pragma once
#include <string>
#include <vector>

// Settings of a run, so that many runs together try every fusion.
struct Plan {
  int stage, seed;
  std::string pair;  // the fusion to build towards

  // `count` for each of these stages. Each has whichever pair of its stage was least planned so far, in the order in
  // which stages bring them.
  static std::vector<Plan> Make(int first, int last, int count);
};
