#pragma once
#include <memory>
#include <optional>
#include <span>

#include "engine/audio/Ramp.h"

namespace engine {

// What a source's sound goes through, in this order; absent filters cost nothing.
struct AudioFilters {
  struct Cutoff {
    float frequency = 5000;  // Hz
    float resonance = 1;     // 1 to 10: how much frequencies near the cutoff are raised
    bool operator==(const Cutoff&) const = default;
  };
  struct Echo {
    float decay = 0.5f;  // how loud each repetition is, in parts of the one before
    float delay = 500;   // ms, up to 5000
    float dryMix = 1, wetMix = 1;
    bool operator==(const Echo&) const = default;
  };
  struct Distortion {
    float level = 0.5f;  // 0 to 1
    bool operator==(const Distortion&) const = default;
  };
  struct Reverb {
    float dryLevel = 0;                                     // levels in hundredths of a decibel
    float room = 0, roomHighs = 0, roomLows = 0;            // levels of the whole echo, of its highs and of its lows
    float decayTime = 1, decayHighsRatio = 0.5f;            // seconds until 60 dB are gone; highs in parts of that
    float reflectionsLevel = -10000, reflectionsDelay = 0;  // the first walls; delays in seconds
    float reverbLevel = 0, reverbDelay = 0.04f;
    float highsReference = 5000, lowsReference = 250;  // Hz
    float diffusion = 100, density = 100;              // percent
    bool operator==(const Reverb&) const = default;
  };
  struct Chorus {
    float dryMix = 0.5f, wetMix1 = 0.5f, wetMix2 = 0.5f, wetMix3 = 0.5f;
    float delay = 40;                  // ms, up to 100
    float rate = 0.8f, depth = 0.03f;  // how often a second and how far the delay swings
    bool operator==(const Chorus&) const = default;
  };

  std::optional<Cutoff> lowPass, highPass;
  std::optional<Echo> echo;
  std::optional<Distortion> distortion;
  std::optional<Reverb> reverb;
  std::optional<Chorus> chorus;

  bool HaveMemory() const { return echo || reverb || chorus; }  // these filters sound on after their input
  int TailFrames() const;                                       // how long they sound on
  bool operator==(const AudioFilters&) const = default;
};

// One cutoff with its state. It glides, and fully open it leaves the sound as it is.
class CutoffFilter {
 public:
  enum class Kind { LowPass, HighPass };
  explicit CutoffFilter(Kind kind);
  void To(const std::optional<AudioFilters::Cutoff>& settings, int frames);
  void Process(std::span<float> stereo);
  void Skip(int frames) { octave.Advance(frames); }

 private:
  struct Side {
    float band = 0, low = 0;
  };

  Kind kind;
  Ramp octave;  // logarithm of the frequency: glides sound even
  float resonance = 1, tuned = 0, g = 0;
  Side sides[2];
  bool isSettled = false;
};

// What the filters with a memory remember. Made on the main thread: the mixer allocates nothing.
class FilterMemory;
std::shared_ptr<FilterMemory> MakeFilterMemory();

// All filters of a voice.
class FilterChain {
 public:
  void To(const AudioFilters& settings, FilterMemory* memory, int frames);
  void Process(std::span<float> stereo);

 private:
  // What a filter adds comes and goes gently, or it would click.
  template <class Settings>
  struct Part {
    Settings settings;
    Ramp amount;
    void To(const std::optional<Settings>& wanted, int frames) {
      if (wanted) settings = *wanted;
      amount.To(wanted ? 1 : 0, frames);
    }
  };
  template <class Settings, class Function>
  static void Process(Part<Settings>& part, std::span<float> stereo, Function function);

  Part<AudioFilters::Echo> echo;
  Part<AudioFilters::Distortion> distortion;
  Part<AudioFilters::Reverb> reverb;
  Part<AudioFilters::Chorus> chorus;
  FilterMemory* memory = nullptr;
  CutoffFilter lowPass{CutoffFilter::Kind::LowPass}, highPass{CutoffFilter::Kind::HighPass};
};

}  // namespace engine
