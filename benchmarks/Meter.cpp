#include "Meter.h"

#include <fmt/core.h>

#include <numbers>

#include "sounds/Samples.h"

namespace {

constexpr size_t kPiece = 3 * kRate;

// Between two samples the wave may rise above both.
double PeakAround(const Samples& samples, size_t at) {
  constexpr int kReach = 12;
  double most = std::abs(samples[at]);
  if (at < kReach || at + kReach >= samples.size()) return most;
  for (const double part : {0.25, 0.5, 0.75}) {
    double value = 0;
    for (int i = 1 - kReach; i <= kReach; i++) {
      const double x = std::numbers::pi * (part - i), window = std::cos(x / (2 * kReach));
      value += samples[at + static_cast<size_t>(i)] * std::sin(x) / x * window * window;
    }
    most = std::max(most, std::abs(value));
  }
  return most;
}

double Mean(const std::vector<double>& pieces, double least) {
  double sum = 0;
  int count = 0;
  for (const double each : pieces) {
    if (each > least) sum += std::pow(10, each / 10), count++;
  }
  return count == 0 ? -200 : 10 * std::log10(sum / count);
}
// Leaves out pauses: first silence, then parts much softer than the rest.
double Whole(const std::vector<double>& pieces) { return Mean(pieces, Mean(pieces, -70) - 10); }

}  // namespace

void Meter::Hear(const float* stereo, int frames) {
  for (int i = 0; i < frames; i++) {
    left.push_back(stereo[2 * i]);
    right.push_back(stereo[2 * i + 1]);
    if (left.size() == kPiece) Measure();
  }
}

void Meter::Measure() {
  loudness.push_back(Loudness({&left, &right}, 0));
  for (const Samples* side : {&left, &right}) {
    for (size_t i = 0; i < kPiece; i++) {
      if (std::abs((*side)[i]) > 0.7 * peak) peak = std::max(peak, PeakAround(*side, i));
    }
  }
  // A phone's loudspeaker plays nothing below 500 Hz.
  Samples phone;
  Add(left, phone, 0, 0.5);
  Add(right, phone, 0, 0.5);
  for (int i = 0; i < 2; i++) Filter(phone, Glide(500), Pass::High);
  onPhone.push_back(Loudness({&phone}, 0));
  left.clear();
  right.clear();
}

std::string Meter::Tell() const {
  if (loudness.empty()) return "not heard";
  const double whole = Whole(loudness);
  return fmt::format("{:.1f} LUFS, {:.1f} less on a phone, true peak {:.1f} dB", whole, whole - Whole(onPhone),
                     Decibels(peak));
}
