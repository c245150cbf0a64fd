#pragma once
#include <string>
#include <vector>

// How loud a long stretch of the game is, as players and stores measure it.
class Meter {
 public:
  void Hear(const float* stereo, int frames);
  // Of all that was heard, but for pauses: LUFS, what a phone's loudspeaker loses of it, the highest true peak.
  std::string Tell() const;

 private:
  void Measure();

  std::vector<float> left, right;         // of this piece
  std::vector<double> loudness, onPhone;  // of each piece, in LUFS
  double peak = 0;
};
