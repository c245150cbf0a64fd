/*
 * Shapes the sound of one voice in place, as interleaved stereo. FilterChain::To sets the targets,
 * and FilterChain::Process runs the two cutoffs and then the other filters, blending each of those
 * in and out by its own ramp. Echo, reverb and chorus keep their past in a FilterMemory that the
 * chain only points to, so it must be there before one of them is switched on and outlive its use.
 * That past lies mostly in ring buffers; whether a filter reads them before or after writing
 * shifts its delay by one frame.
 */
#include "engine/audio/Filters.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <memory>
#include <new>
#include <numbers>
#include <utility>

#include "engine/audio/AudioClip.h"
#include "engine/audio/Mixer.h"

namespace engine {
namespace {

constexpr float kRate = Mixer::kRate;
constexpr float kLowest = 10, kHighest = 22000;  // Hz; a cutoff there lets everything through
constexpr float kTau = 2 * std::numbers::pi_v<float>;

float FromCentibels(float level) { return std::pow(10.0f, level / 2000); }

// Tiny numbers slow the processor down, and NaN would stay for ever.
float Clean(float value) { return std::abs(value) > 1e-15f ? value : 0; }

// The last samples of something. Memory that is zero from the start costs nothing until it is written: a sound has room
// for the longest echo, and most have none.
class Line {
 public:
  explicit Line(int powerOfTwo)
      : size(size_t{1} << powerOfTwo), samples(static_cast<float*>(std::calloc(size, sizeof(float)))) {
    if (!samples) throw std::bad_alloc();
  }
  // Steps forward first, so at is the place of the newest sample and Read(0) returns it. Cleaning
  // here keeps NaN and tiny values from going round in the feedback loops.
  void Write(float sample) { samples[++at & (size - 1)] = Clean(sample); }
  float Read(int framesAgo) const { return samples[(at - static_cast<size_t>(framesAgo)) & (size - 1)]; }
  float Read(float framesAgo) const {
    const int whole = static_cast<int>(framesAgo);
    const float part = framesAgo - static_cast<float>(whole);
    return Read(whole) * (1 - part) + Read(whole + 1) * part;
  }
  // Two less than the size, because the Read that blends also touches the sample behind the whole
  // one.
  int Longest() const { return static_cast<int>(size) - 2; }
  // At least 1, because callers subtract 1 from it. The limit of 60 seconds comes before the
  // conversion, so that a huge delay doesn't overflow the int.
  int Frames(float seconds) const {
    return std::clamp(static_cast<int>(std::min(seconds, 60.0f) * kRate), 1, Longest());
  }

 private:
  struct Free {
    void operator()(float* memory) const { std::free(memory); }
  };
  size_t size;
  std::unique_ptr<float[], Free> samples;
  size_t at = 0;
};

// Damps high frequencies: 0 lets all pass.
struct Damping {
  float amount = 0, state = 0;
  float Process(float sample) { return state = Clean(sample + (state - sample) * amount); }
  // The damping that leaves this part of its strength to a sound of the frequency.
  static float AmountFor(float kept, float frequency) {
    // Setting the squared gain of this filter at the frequency equal to power gives a * x * x - 2
    // * b * x + a = 0. The roots multiply to 1, so the smaller one, taken here, is the stable one.
    // When kept is 1, a is 0 and there is nothing to divide by.
    const float power = kept * kept, a = 1 - power, b = 1 - power * std::cos(kTau * frequency / kRate);
    return a <= 1e-6f ? 0 : std::min((b - std::sqrt(std::max(0.0f, b * b - a * a))) / a, 0.999f);
  }
  static float AmountFor(float frequency) { return std::exp(-kTau * frequency / kRate); }
};

// Bends the wave towards full scale, while 0, 1 and -1 stay where they are. Level 0.5 gives
// strength 2, so a sample of 0.5 becomes 3 * 0.5 / 2 = 0.75. The 0.01 keeps the strength finite
// for level 1: it is then 200.
void Distort(float level, std::span<float> stereo) {
  const float strength = 2 * level / std::max(1 - level, 0.01f);
  for (float& sample : stereo) sample = (1 + strength) * sample / (1 + strength * std::abs(sample));
}

}  // namespace

class FilterMemory {
 public:
  void Process(const AudioFilters::Echo& settings, std::span<float> stereo) {
    for (size_t i = 0; i < stereo.size(); i++) {
      Line& line = echo[i % 2];
      // Read comes before Write, so the newest sample in the line is already one frame old: hence
      // the - 1.
      const float back = line.Read(line.Frames(settings.delay / 1000) - 1);
      line.Write(stereo[i] + std::clamp(settings.decay, 0.0f, 1.0f) * back);
      stereo[i] = settings.dryMix * stereo[i] + settings.wetMix * back;
    }
  }

  void Process(const AudioFilters::Chorus& settings, std::span<float> stereo) {
    const std::array<float, 3> mixes{settings.wetMix1, settings.wetMix2, settings.wetMix3};
    const float delay = settings.delay / 1000 * kRate;
    for (size_t i = 0; i < stereo.size(); i++) {
      Line& line = chorus[i % 2];
      if (i % 2 == 0) phase = std::fmod(phase + kTau * settings.rate / kRate, kTau);
      line.Write(stereo[i]);
      float sum = settings.dryMix * stereo[i];
      for (size_t tap = 0; tap < mixes.size(); tap++) {  // each comes a quarter of a round after the last
        const float swing = std::sin(phase - static_cast<float>(tap) * kTau / 4) * settings.depth;
        // With a delay of 40 ms and a depth of 0.03 a tap moves between 38.8 and 41.2 ms.
        sum += mixes[tap] * line.Read(std::clamp(delay * (1 + swing), 0.0f, static_cast<float>(line.Longest())));
      }
      stereo[i] = sum;
    }
  }

  void Process(const AudioFilters::Reverb& settings, std::span<float> stereo) {
    if (!(settings == tuned)) Tune(settings);
    for (size_t i = 0; i < stereo.size(); i += 2) {
      const float in = (stereo[i] + stereo[i + 1]) / 2, low = lows.Process(in), middle = highs.Process(in);
      room.Write(low * lowGain + (middle - low) + (in - middle) * highGain);
      float early[2] = {};
      for (size_t tap = 0; tap < kWalls.size(); tap++) early[tap % 2] += room.Read(firstWall + kWalls[tap]) * 0.4f;

      float spread = room.Read(firstReverb);
      for (size_t each = 0; each < kPasses.size(); each++) {  // blurs a click into a murmur
        // An all-pass: it spreads the sound in time but leaves the strength of each frequency as
        // it is. With diffusion 0 only a delay remains.
        const float back = passes[each].Read(kPasses[each] - 1);
        const float through = spread + back * diffusion;
        passes[each].Write(through);
        spread = back - through * diffusion;
      }
      // Each of eight walls reflects the sound to all others.
      std::array<float, kEchoes.size()> back{};
      float sum = 0, late[2] = {spread * 0.5f, spread * 0.5f};
      for (size_t each = 0; each < back.size(); each++) {
        back[each] = dampings[each].Process(echoes[each].Read(lengths[each] - 1)) * gains[each];
        sum += back[each];
        late[each % 2] += (each % 4 < 2 ? 0.5f : -0.5f) * back[each];
      }
      // A second loop, because it needs the finished sum. Taking a quarter of the sum away keeps
      // the energy: eight walls at 1 have the sum 8, and each passes on 1 - 2 = -1. The gains and
      // dampings make the echo die.
      for (size_t each = 0; each < back.size(); each++) {
        echoes[each].Write(spread * 0.5f + back[each] - sum * 2 / static_cast<float>(back.size()));
      }
      for (size_t side = 0; side < 2; side++) {
        stereo[i + side] = dry * stereo[i + side] + early[side] * earlyGain + late[side] * lateGain;
      }
    }
  }

 private:
  // Without a common divisor, so that the echo has no pitch of its own.
  static constexpr std::array<int, 6> kWalls{1, 331, 617, 941, 1301, 1777};
  static constexpr std::array<int, 4> kPasses{229, 347, 557, 811};
  // A density of 0 doubles these, and 2 * 3163 = 6326 still fits into a line of 8192.
  static constexpr std::array<int, 8> kEchoes{1433, 1613, 1867, 2089, 2311, 2593, 2851, 3163};

  void Tune(const AudioFilters::Reverb& settings) {
    tuned = settings;
    dry = FromCentibels(settings.dryLevel);
    const float whole = FromCentibels(settings.room);
    earlyGain = whole * FromCentibels(settings.reflectionsLevel);
    lateGain = whole * FromCentibels(settings.reverbLevel);
    highGain = FromCentibels(settings.roomHighs);
    lowGain = FromCentibels(settings.roomLows);
    highs.amount = Damping::AmountFor(settings.highsReference);
    lows.amount = Damping::AmountFor(settings.lowsReference);
    firstWall = room.Frames(settings.reflectionsDelay);
    firstReverb = room.Frames(settings.reflectionsDelay + settings.reverbDelay);
    // At most 0.7 for 100 percent: the all-passes feed back into themselves and would not die away
    // at 1 or more.
    diffusion = 0.7f * settings.diffusion / 100;
    const float seconds = std::max(settings.decayTime, 0.1f);
    const float highSeconds = seconds * std::clamp(settings.decayHighsRatio, 0.1f, 1.0f);
    for (size_t each = 0; each < kEchoes.size(); each++) {
      // A thin room has its walls farther apart.
      lengths[each] = static_cast<int>(static_cast<float>(kEchoes[each]) * (2 - settings.density / 100));
      const float length = static_cast<float>(lengths[each]) / kRate;
      // Each trip costs its share of the 60 dB: a wall of 0.05 s with a decay of 1 s gets 0.001 to
      // the power of 0.05, about 0.71, and 20 trips leave 0.001.
      gains[each] = std::pow(0.001f, length / seconds);
      // What the highs may keep beyond the common gain. highSeconds is not longer than seconds, so
      // this is at most 1, as AmountFor needs.
      const float kept = std::pow(0.001f, length / highSeconds) / gains[each];
      dampings[each].amount = Damping::AmountFor(kept, settings.highsReference);
    }
  }

  std::array<Line, 2> echo{Line(18), Line(18)}, chorus{Line(14), Line(14)};
  float phase = 0;

  AudioFilters::Reverb tuned{.dryLevel = 1};  // the reverb that the lines below were set up for
  Line room{15};
  std::array<Line, 4> passes{Line(10), Line(10), Line(10), Line(10)};
  std::array<Line, 8> echoes{Line(13), Line(13), Line(13), Line(13), Line(13), Line(13), Line(13), Line(13)};
  std::array<Damping, 8> dampings{};
  std::array<int, 8> lengths{};
  std::array<float, 8> gains{};
  Damping highs, lows;
  int firstWall = 1, firstReverb = 1;
  float dry = 1, earlyGain = 0, lateGain = 0, highGain = 1, lowGain = 1, diffusion = 0;
};

std::shared_ptr<FilterMemory> MakeFilterMemory() { return std::make_shared<FilterMemory>(); }

int AudioFilters::TailFrames() const {
  float seconds = chorus ? 0.2f : 0;
  for (const std::optional<Cutoff>& cutoff :
       {lowPass, highPass}) {  // they lag behind: cut off with the clip, they click
    if (cutoff) seconds += Between(1.5f * cutoff->resonance / std::max(cutoff->frequency, kLowest), 0, 0.1f);
  }
  if (echo) {
    // The logarithms count the repetitions until 60 dB are gone: a decay of 0.5 needs about 10,
    // which makes 5.5 s with a delay of 500 ms. The limit of 0.9 keeps the divisor away from
    // log(1) = 0.
    const float decay = std::clamp(echo->decay, 0.001f, 0.9f);
    seconds += echo->delay / 1000 * (1 + std::log(0.001f) / std::log(decay));
  }
  if (reverb) seconds += reverb->decayTime + reverb->reflectionsDelay + reverb->reverbDelay;
  return static_cast<int>(std::clamp(seconds, 0.0f, 30.0f) * kRate);
}

CutoffFilter::CutoffFilter(Kind kind) : kind(kind), octave(std::log2(kind == Kind::LowPass ? kHighest : kLowest)) {}

void CutoffFilter::To(const std::optional<AudioFilters::Cutoff>& settings, int frames) {
  const float open = kind == Kind::LowPass ? kHighest : kLowest;
  octave.To(std::log2(Between(settings ? settings->frequency : open, kLowest, kHighest)), frames);
  if (settings) resonance = Between(settings->resonance, 1, 10);
}

void CutoffFilter::Process(std::span<float> stereo) {
  static const float kOpen[2] = {std::log2(kHighest), std::log2(kLowest)};
  const float open = kOpen[kind == Kind::LowPass ? 0 : 1];
  // Both value and target have to be open, or a glide that starts from there would never begin.
  // Clearing isSettled gives the next use a fresh state.
  if (octave.value == open && octave.target == open) {
    isSettled = false;
    return;
  }
  if (!std::exchange(isSettled, true)) {  // begins as if it had run before: otherwise there would be a click
    // A low pass starts as if the first sample had lasted for ever, a high pass as if after
    // silence.
    for (size_t side = 0; side < 2; side++) sides[side] = {.low = kind == Kind::LowPass ? stereo[side] : 0};
  }
  if (octave.Advance(static_cast<int>(stereo.size() / 2)) != tuned) {
    tuned = octave.value;
    // The tangent is computed only when the cutoff has moved. tuned starts at 0, below the lowest
    // octave of about 3.3, so the first use computes it too.
    g = std::tan(std::numbers::pi_v<float> * std::exp2(tuned) / kRate);
  }
  // A state-variable filter, which stays stable while its cutoff moves. With resonance 1 it is as flat as possible.
  const float k = std::numbers::sqrt2_v<float> / resonance;
  const float a = 1 / (1 + g * (g + k)), b = g * a, c = g * b;
  for (size_t i = 0; i < stereo.size(); i++) {
    Side& side = sides[i % 2];
    const float in = stereo[i], rest = in - side.low;
    const float band = a * side.band + b * rest, low = side.low + b * side.band + c * rest;
    side.band = Clean(2 * band - side.band);
    side.low = Clean(2 * low - side.low);
    stereo[i] = kind == Kind::LowPass ? low : in - k * band - low;
  }
}

void FilterChain::To(const AudioFilters& settings, FilterMemory* newMemory, int frames) {
  // Filters that fade out still use the memory, so it may be null only while echo, reverb and
  // chorus are all at zero.
  memory = newMemory;
  lowPass.To(settings.lowPass, frames);
  highPass.To(settings.highPass, frames);
  echo.To(settings.echo, frames);
  distortion.To(settings.distortion, frames);
  reverb.To(settings.reverb, frames);
  chorus.To(settings.chorus, frames);
}

template <class Settings, class Function>
void FilterChain::Process(Part<Settings>& part, std::span<float> stereo, Function function) {
  if (part.amount.IsZero()) return;
  // Expects exactly kStep frames: the ramp moves on by that many, and plain has no room for more.
  const float from = part.amount.value, slope = (part.amount.Advance(Mixer::kStep) - from) / Mixer::kStep;
  if (from == 1 && slope == 0) return function(part.settings, stereo);
  std::array<float, 2 * Mixer::kStep> plain;
  const auto amountAt = [&](size_t i) { return from + slope * static_cast<float>(i / 2); };
  for (size_t i = 0; i < stereo.size(); i++) {
    plain[i] = stereo[i] * (1 - amountAt(i));
    stereo[i] *= amountAt(i);  // faded in, or an echo would begin with a click
  }
  function(part.settings, stereo);
  for (size_t i = 0; i < stereo.size(); i++) stereo[i] = plain[i] + stereo[i] * amountAt(i);
}

void FilterChain::Process(std::span<float> stereo) {
  const auto remember = [this](const auto& settings, std::span<float> samples) { memory->Process(settings, samples); };
  lowPass.Process(stereo);
  highPass.Process(stereo);
  Process(echo, stereo, remember);
  Process(distortion, stereo, [](const auto& settings, std::span<float> samples) {
    Distort(std::clamp(settings.level, 0.0f, 1.0f), samples);
  });
  Process(reverb, stereo, remember);
  Process(chorus, stereo, remember);
}

}  // namespace engine
