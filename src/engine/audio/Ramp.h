#pragma once
#include <algorithm>

namespace engine {

// NaN counts as the lowest value: otherwise it would spread to all sounds.
inline float Between(float value, float low, float high) { return value > low ? std::min(value, high) : low; }

// A value of the mixer that goes to another one in a straight line: what jumps can be heard as a click.
struct Ramp {
  float value = 0, target = 0;
  int frames = 0;  // until it gets there

  Ramp(float value = 0) : value(value), target(value) {}
  void To(float newTarget, int inFrames) {
    if (inFrames <= 0) {
      *this = newTarget;
    } else if (newTarget != target || frames == 0) {
      target = newTarget;
      frames = value == newTarget ? 0 : inFrames;
    }
  }
  float Advance(int by) {
    value = by >= frames ? target : value + (target - value) * static_cast<float>(by) / static_cast<float>(frames);
    frames = std::max(0, frames - by);
    return value;
  }
  bool IsZero() const { return value == 0 && target == 0; }
};

}  // namespace engine
