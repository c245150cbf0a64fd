#pragma once
#include <array>
#include <string>
#include <vector>

// Chords one after the other, one for each bar or "F,G" for two halves. After the last comes the first again.
class Harmony {
 public:
  explicit Harmony(const std::string& text);
  int Bars() const { return static_cast<int>(bars.size()); }

  // The tones at or above `lowest`, counted from 1; 0 is the root.
  int Tone(double bar, int number, int lowest) const;

 private:
  std::vector<std::array<std::vector<int>, 2>> bars;
};
