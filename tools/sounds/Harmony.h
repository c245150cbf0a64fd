#pragma once
#include <array>
#include <string>
#include <vector>

// A row of chords, each for a bar, or two for its halves as in "F,G". After the last one it begins again.
class Harmony {
 public:
  explicit Harmony(const std::string& text);
  int Bars() const { return static_cast<int>(bars.size()); }

  // The tones at or above `lowest`, counted from 1; 0 is the root.
  int Tone(double bar, int number, int lowest) const;

 private:
  std::vector<std::array<std::vector<int>, 2>> bars;
};
