#include "engine/audio/Limiter.h"

#include <algorithm>
#include <cmath>

namespace engine {

void Limiter::Process(std::span<float> stereo) {
  constexpr float kRise = 1.0f / 150;  // of the way back to full volume, in a step
  if (waiting.empty()) waiting.resize(stereo.size());
  float peak = 0;
  for (const float sample : stereo) peak = std::max(peak, std::abs(sample));
  const float next = peak > kLevel ? kLevel / peak : 1;
  // If the level is low enough at both ends of a step, so is the straight line between them.
  const float end = std::min({need, next, gain + (1 - gain) * kRise});
  const float slope = (end - gain) / static_cast<float>(stereo.size() / 2);
  for (size_t i = 0; i < stereo.size(); i += 2) {
    for (size_t j = i; j < i + 2; j++) std::swap(stereo[j], waiting[j]), stereo[j] *= gain;
    gain += slope;
  }
  gain = end;
  need = next;
}

}  // namespace engine
