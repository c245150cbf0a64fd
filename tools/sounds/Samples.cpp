/*
 * Arithmetic on sample buffers: it filters, scales and mixes them in place and measures their peak
 * and loudness. Nothing is remembered between calls, as each Filter starts from silence. Loudness
 * gives decibels, which Factor turns into a multiplier for Scale.
 */
#include "sounds/Samples.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// A filter whose cutoff may move while it works.
class MovingFilter {
 public:
  float Next(float value, double cutoff, Pass pass) {
    // The limit, 21600 Hz at this rate, keeps the tangent clear of half the rate, where it grows
    // without bound.
    const double g = std::tan(std::numbers::pi * std::min(cutoff, 0.45 * kRate) / kRate), k = std::numbers::sqrt2;
    const double high = (value - (g + k) * first - second) / (1 + g * (g + k));
    const double band = g * high + first, low = g * band + second;
    first = g * high + band;
    second = g * band + low;
    return static_cast<float>(pass == Pass::Low ? low : high);
  }

 private:
  // The state of two integrators, carried from sample to sample, so a moving cutoff doesn't
  // restart the filter.
  double first = 0, second = 0;
};

}  // namespace

size_t Frames(double seconds) { return static_cast<size_t>(std::lround(std::max(seconds, 0.0) * kRate)); }
double Factor(double decibels) { return std::pow(10, decibels / 20); }
double Decibels(double factor) { return 20 * std::log10(std::max(factor, 1e-9)); }

void Filter(Samples& samples, const Glide& cutoff, Pass pass) {
  MovingFilter filter;
  for (size_t i = 0; i < samples.size(); i++) {
    samples[i] = filter.Next(samples[i], cutoff.At(double(i) / double(samples.size())), pass);
  }
}

void Scale(Samples& samples, double factor) {
  for (float& sample : samples) sample *= static_cast<float>(factor);
}
// Lengthens the target with silence where needed and never shortens it.
void Add(const Samples& from, Samples& to, size_t at, double factor) {
  to.resize(std::max(to.size(), at + from.size()));
  for (size_t i = 0; i < from.size(); i++) to[at + i] += from[i] * static_cast<float>(factor);
}
float Peak(const Samples& samples, size_t from, size_t to) {
  float peak = 0;
  for (size_t i = from; i < std::min(to, samples.size()); i++) peak = std::max(peak, std::abs(samples[i]));
  return peak;
}

double Loudness(const std::vector<const Samples*>& channels, double window) {
  const size_t frames = channels[0]->size(), span = window > 0 ? Frames(window) : std::max<size_t>(frames, 1);
  std::vector<double> power(frames);
  for (const Samples* channel : channels) {
    // These coefficients hold only for 48000 samples a second: a change of kRate needs new ones.
    double a1 = 0, a2 = 0, b1 = 0, b2 = 0;
    for (size_t i = 0; i < frames; i++) {
      const double x = (*channel)[i];
      const double shelf = 1.53512485958697 * x + a1;
      a1 = -2.69169618940638 * x + 1.69065929318241 * shelf + a2;
      a2 = 1.19839281085285 * x - 0.73248077421585 * shelf;
      const double heard = shelf + b1;
      b1 = -2 * shelf + 1.99004745483398 * heard + b2;
      b2 = shelf - 0.99007225036621 * heard;
      power[i] += heard * heard * (channels.size() == 1 ? 2 : 1);  // a single channel comes out of both speakers
    }
  }
  double sum = 0, most = 0;
  for (size_t i = 0; i < frames; i++) {
    // A running sum: the frame that leaves the window is taken off, so the cost doesn't grow with
    // the window.
    sum += power[i] - (i >= span ? power[i - span] : 0);
    most = std::max(most, sum);
  }
  // Divides by the whole window even if the sound is shorter: 0.1 steady seconds in a window of
  // 0.4 measure 6 decibels less. Silence gives -200, as it has no logarithm.
  return most <= 0 ? -200 : 10 * std::log10(most / double(span)) - 0.691;
}
