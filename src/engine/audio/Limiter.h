#pragma once
#include <span>
#include <vector>

namespace engine {

// Keeps the whole below a level, however many sounds meet: it turns down before a peak and slowly up again after it.
// What goes in comes out a step later.
class Limiter {
 public:
  static constexpr float kLevel = 0.87f;  // -1.2 dB: between two samples the wave may rise above both
  void Process(std::span<float> stereo);  // always the same size: a step

 private:
  std::vector<float> waiting;
  float need = 1;  // what the waiting step may be multiplied by at most
  float gain = 1;  // where the waiting step begins
};

}  // namespace engine
