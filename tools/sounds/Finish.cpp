#include "sounds/Finish.h"

#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <sstream>

namespace {

constexpr double kMusicLevel = -20;  // loudness of music; that of sounds is told against it

void CutSilence(Stereo& sound) {
  const float quiet = std::max(Peak(sound[0]), Peak(sound[1])) * 0.002f;
  size_t start = SIZE_MAX, end = 0;
  for (const Samples& side : sound) {
    for (size_t i = 0; i < side.size(); i++) {
      if (std::abs(side[i]) > quiet) start = std::min(start, i), end = std::max(end, i + 1);
    }
  }
  for (Samples& side : sound) {
    if (side.empty() || start > end) continue;
    side.resize(std::min(side.size(), end + Frames(0.005)));
    side.erase(side.begin(), side.begin() + static_cast<std::ptrdiff_t>(start));
    const size_t fade = std::min(Frames(0.005), side.size());
    for (size_t i = 0; i < fade; i++) side[side.size() - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
  }
}

std::string Round(double value) {
  std::ostringstream text;
  text.precision(1);
  text << std::fixed << value;
  return text.str();
}

}  // namespace

void Finish(Product& product) {
  const bool isMusic = product.song != nullptr;
  std::vector<const Samples*> sides{&product.sound[0]};
  if (isMusic) sides.push_back(&product.sound[1]);
  for (Samples& side : product.sound) {
    // A loop's filter has already heard its end when it begins.
    const size_t before = product.IsLoop() ? std::min(Frames(1), side.size()) : 0;
    side.insert(side.begin(), side.end() - static_cast<std::ptrdiff_t>(before), side.end());
    Filter(side, Glide(25), Pass::High);
    side.erase(side.begin(), side.begin() + static_cast<std::ptrdiff_t>(before));
  }
  if (!product.IsLoop()) CutSilence(product.sound);
  const double window = product.IsLoop() ? 0 : isMusic ? 0.4 : 0.2;
  const double loudness = Loudness(sides, window);
  if (loudness < -190) return;
  for (Samples& side : product.sound) {
    Scale(side, Factor(kMusicLevel + product.recipe->value("loudness", 0.0) - loudness));
  }
}

std::string FindFault(const Product& product) {
  const float peak = std::max(Peak(product.sound[0]), Peak(product.sound[1]));
  if (peak < 0.003f) return "it is silent";
  if (peak >= 0.995f) return "it is clipped: " + Round(Decibels(peak)) + " dB too loud at its peak";
  for (const Samples& side : product.sound) {
    if (side.empty()) continue;
    if (product.IsLoop()) {
      float step = 0;
      for (size_t i = 1; i < side.size(); i++) step = std::max(step, std::abs(side[i] - side[i - 1]));
      if (std::abs(side.front() - side.back()) > step) return "its end doesn't meet its beginning";
    } else if (Peak(side, side.size() - std::min(side.size(), Frames(0.02))) > 0.05f * peak) {
      return "it is cut off: it still sounds at its end";
    }
  }
  if (!product.song && !product.IsLoop()) {
    const Samples& sound = product.sound[0];
    const float stroke = Peak(sound, 0, Frames(0.06)) / 2;
    const auto begin = std::find_if(sound.begin(), sound.end(), [&](float x) { return std::abs(x) >= stroke; });
    const double late = 1000 * double(begin - sound.begin()) / kRate;
    if (late > 15) return "it is late: its first stroke comes after " + Round(late) + " ms";
    if (stroke * 2 < 0.1f * peak) return "it is late: it hardly begins in its first 60 ms";
  }
  return "";
}

void WriteWav(const Stereo& sound, const fs::path& file) {
  const size_t channels = sound[1].empty() ? 1 : 2, frames = sound[0].size();
  std::vector<int16_t> samples(frames * channels);
  for (size_t i = 0; i < samples.size(); i++) {
    const float value = sound[i % channels][i / channels];
    samples[i] = static_cast<int16_t>(std::lround(std::clamp(value, -1.0f, 1.0f) * 32767));
  }
  SF_INFO info{};
  info.samplerate = kRate;
  info.channels = static_cast<int>(channels);
  info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
  Replace(file, [&](const fs::path& unfinished) {
    SNDFILE* stream = sf_open(unfinished.c_str(), SFM_WRITE, &info);
    if (!stream) return false;
    const auto count = static_cast<sf_count_t>(frames);
    const bool isWhole = sf_writef_short(stream, samples.data(), count) == count;
    return sf_close(stream) == 0 && isWhole;
  });
}
