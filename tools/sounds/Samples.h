#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <vector>

#include "Maker.h"

// Samples from -1 to 1, and functions that change them.
constexpr int kRate = 48000;

using Samples = std::vector<float>;
using Stereo = std::array<Samples, 2>;

size_t Frames(double seconds);
double Factor(double decibels);
double Decibels(double factor);

// Goes from one value to another, evenly for the ear. A single number stays.
struct Glide {
  double from = 0, to = 0;
  explicit Glide(double value) : from(value), to(value) {}
  explicit Glide(const Json& value) {
    from = value.is_array() ? value.at(0).get<double>() : value.get<double>();
    to = value.is_array() ? value.at(1).get<double>() : from;
  }
  double At(double part) const { return from * std::pow(to / from, std::min(part, 1.0)); }
};

enum class Pass { Low, High };
void Filter(Samples& samples, const Glide& cutoff, Pass pass);
void Scale(Samples& samples, double factor);
void Add(const Samples& from, Samples& to, size_t at, double factor = 1);
float Peak(const Samples& samples, size_t from = 0, size_t to = SIZE_MAX);

// What the ear makes of it (ITU-R BS.1770), in decibels: of the loudest `window` seconds, or of all with 0.
double Loudness(const std::vector<const Samples*>& channels, double window);
