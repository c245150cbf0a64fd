#pragma once
#include <string>
#include <vector>

// How loud a long stretch of the game is, as players and stores measure it.
class Meter {
 public:
  void Hear(const float* stereo, int frames);
  // Loudness in LUFS without pauses, the loss on a phone's loudspeaker, and the highest true peak.
  std::string Tell() const;

 private:
  void Measure();

  std::vector<float> left, right;         // samples of the present piece
  std::vector<double> loudness, onPhone;  // loudness of each piece, in LUFS
  double peak = 0;
};
