/*
 * Brings a rendered product to its final loudness, has the engine check it and writes it as 16-bit
 * WAV. Finish works in place: it filters, cuts silence unless the product loops, and only then
 * measures and scales, so that what was cut doesn't count. An empty second side means mono;
 * otherwise both sides need the same length.
 */
#include "sounds/Finish.h"

#include <sndfile.h>

#include <algorithm>
#include <cmath>

#include "engine/audio/ClipFaults.h"

namespace {

constexpr double kMusicLevel = -20;  // loudness of music; that of sounds is told against it

void CutSilence(Stereo& sound) {
  // One threshold and one range for both sides keep them aligned. If all samples are zero, `start`
  // stays above `end` and nothing is cut.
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
    // The very last sample becomes 0, so the cut doesn't click.
    for (size_t i = 0; i < fade; i++) side[side.size() - 1 - i] *= static_cast<float>(i) / static_cast<float>(fade);
  }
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
  // Silence has no level to correct: at -200 the step below would raise it by 180.
  if (loudness < -190) return;
  for (Samples& side : product.sound) {
    Scale(side, Factor(kMusicLevel + product.recipe->value("loudness", 0.0) - loudness));
  }
}

std::string FindFault(const Product& product) {
  const engine::ClipUse use = product.IsLoop() ? engine::ClipUse::Loop
                              : product.song   ? engine::ClipUse::Music
                                               : engine::ClipUse::Effect;
  const auto at = [&product](size_t frame, int side) { return product.sound[static_cast<size_t>(side)][frame]; };
  return engine::FindClipFault(product.sound[0].size(), product.sound[1].empty() ? 1 : 2, kRate, use, at);
}

void WriteWav(const Stereo& sound, const fs::path& file) {
  const size_t channels = sound[1].empty() ? 1 : 2, frames = sound[0].size();
  std::vector<int16_t> samples(frames * channels);
  for (size_t i = 0; i < samples.size(); i++) {
    // The sides alternate: with two channels, samples 0 to 3 are frame 0 of both sides, then frame
    // 1 of both.
    const float value = sound[i % channels][i / channels];
    // Without the clamp, 1.2 would become about 39320, more than 16 bits can hold.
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
    // Closing comes first in the condition, so the stream is closed even after a short write.
    return sf_close(stream) == 0 && isWhole;
  });
}
