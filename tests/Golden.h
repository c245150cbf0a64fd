#pragma once
#include <functional>
#include <string>
#include <vector>

#include "Differences.h"

// Compares what stands on the screen with what was found good before: the mean colors of its cells lie in `golden/`.
// `tools/accept` accepts the present look. When it fails, the message says where the picture lies.
struct Golden {
  int cell = 10;      // pixels
  int allowed = 14;   // of 255, in a cell's color
  int different = 6;  // cells that may differ by more
  void Expect(const std::string& name) const;
};

// Compares the lines of a text, whatever they tell, with those found good before. Its numbers may differ by so much.
void ExpectGolden(const std::string& name, const std::string& text, double allowed = 0);
// For a text that is compared in a way of its own: in what it differs from the one before. False when it does, or when
// it has just been accepted.
using DifferencesFrom = std::function<std::vector<Difference>(const std::string& before)>;
bool ExpectGolden(const std::string& name, const std::string& text, const DifferencesFrom& differences);
