#pragma once
#include <algorithm>
#include <cmath>
#include <string>

namespace engine {

enum class ClipUse { Effect, Music, Loop };

// What can't be right about a recording; empty: nothing. The maker of sounds asks it of what it has just made, the data
// check of what the game plays. `at(frame, channel)` gives a sample from -1 to 1.
template <class At>
std::string FindClipFault(size_t frames, int channels, int rate, ClipUse use, const At& at) {
  const auto framesIn = [rate](double seconds) { return static_cast<size_t>(seconds * rate); };
  const auto peakFrom = [&](size_t from, size_t to) {
    float peak = 0;
    for (size_t i = from; i < std::min(to, frames); i++) {
      for (int channel = 0; channel < channels; channel++) peak = std::max(peak, std::abs(at(i, channel)));
    }
    return peak;
  };
  const float peak = peakFrom(0, frames);
  if (peak < 0.003f) return "it is silent";
  if (peak >= 0.995f) {
    const long decibels = std::max(1l, std::lround(std::ceil(20 * std::log10(peak))));
    return "it is clipped: at least " + std::to_string(decibels) + " dB too loud at its peak";
  }

  if (use == ClipUse::Loop) {
    for (int channel = 0; channel < channels; channel++) {
      float step = 0;
      for (size_t i = 1; i < frames; i++) step = std::max(step, std::abs(at(i, channel) - at(i - 1, channel)));
      if (std::abs(at(0, channel) - at(frames - 1, channel)) > step) return "its end doesn't meet its beginning";
    }
    return "";
  }
  if (peakFrom(frames - std::min(frames, framesIn(0.02)), frames) > 0.05f * peak) {
    return "it is cut off: it still sounds at its end";
  }
  if (use == ClipUse::Music) return "";
  const size_t beginning = framesIn(0.06);
  const float stroke = peakFrom(0, beginning) / 2;
  if (stroke * 2 < 0.1f * peak) return "it is late: it hardly begins in its first 60 ms";
  size_t first = 0;
  while (peakFrom(first, first + 1) < stroke) first++;
  if (first > framesIn(0.015)) {
    return "it is late: its first stroke comes after " + std::to_string(first * 1000 / static_cast<size_t>(rate)) +
           " ms";
  }
  return "";
}

}  // namespace engine
