/*
 * Makes one mono layer of a sound from its recipe. Make takes samples from a single source, lets
 * them flutter, filters them, then either closes the loop or applies an envelope, and sets the
 * loudness last because the steps before change it. Noise, clicks, phases and flutter draw from
 * one generator in turn, so the seed and the order of the draws together decide the result.
 */
#include "sounds/Layer.h"

#include <sndfile.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>
#include <random>

namespace {

constexpr double kLoopFade = 0.5;  // seconds in which the end of a loop passes into its beginning
constexpr const char* kHits = "/usr/share/sonic-pi/samples/";

// One layer of a sound: a source, shaped by an envelope and filters.
class Layer {
 public:
  // Recipe and instruments are kept by reference and must outlive the layer.
  Layer(const Json& recipe, double semitones, unsigned seed, double loop, const Instruments& instruments)
      : recipe(recipe),
        pitch(std::pow(2, semitones / 12)),
        semitones(semitones),
        random(seed),
        loop(loop),
        instruments(instruments) {
    // A loop is made longer than it will be: for 4 seconds, 4.5 are rendered, and CloseLoop blends
    // the surplus into the beginning. The recipe's own "length" then has no effect.
    length = loop > 0 ? loop + kLoopFade : Number("length", 0.2);
    if (loop > 0 && (recipe.contains("note") || recipe.contains("hit"))) {
      throw std::runtime_error("a loop can't have notes or hits: they end");
    }
  }

  Samples Make() {
    // If a recipe names several sources, the first in this order wins.
    Samples samples = recipe.contains("noise")    ? Noise()
                      : recipe.contains("clicks") ? Clicks()
                      : recipe.contains("tone")   ? Tone()
                      : recipe.contains("note")   ? PlayNote()
                      : recipe.contains("hit")    ? Hit()
                                                  : throw std::runtime_error("a layer without a source");
    if (recipe.contains("flutter")) Flutter(samples, recipe["flutter"]);
    if (recipe.contains("low")) Filter(samples, Glide(recipe["low"]), Pass::Low);
    if (recipe.contains("high")) Filter(samples, Glide(recipe["high"]), Pass::High);
    if (loop > 0)
      CloseLoop(samples);
    else
      Shape(samples);
    const double loudness = Loudness({&samples}, loop > 0 ? 0 : 0.2);
    // With a gain of -6 and a measured -26, this raises by 20. A layer can be silent, such as a
    // loop of rare clicks in which none fell, and is then left alone.
    if (loudness > -190) Scale(samples, Factor(Number("gain", 0) - loudness));
    return samples;
  }

 private:
  double Number(const char* name, double otherwise) const { return recipe.value(name, otherwise); }
  double Chance() { return double(random()) / double(std::mt19937::max()); }

  Samples Noise() {
    Samples samples(Frames(length));
    for (float& sample : samples) sample = static_cast<float>(2 * Chance() - 1);
    return samples;
  }

  // Single strokes at random moments, `clicks` a second.
  Samples Clicks() {
    Samples samples(Frames(length));
    const Glide rate(recipe["clicks"]);
    for (size_t i = 0; i < samples.size(); i++) {
      // At a rate of 10, each sample has a chance of 10 in kRate, which makes about ten strokes a
      // second.
      if (Chance() * kRate < rate.At(double(i) / double(samples.size()))) {
        samples[i] = static_cast<float>((Chance() < 0.5 ? -1 : 1) * (0.3 + 0.7 * Chance()));
      }
    }
    // A sound that doesn't loop begins with a full stroke, so it is heard at once and is never
    // empty by chance.
    if (loop <= 0 && !samples.empty()) samples[0] = 1;
    return samples;
  }

  // "partials" are factors of its pitch, the higher the shorter; "detune" doubles it, a few cents apart.
  Samples Tone() {
    Samples samples(Frames(length));
    const Glide glide(recipe["tone"]);
    const std::vector<double> partials = recipe.value("partials", std::vector<double>{1});
    const double detune = Number("detune", 0), vibrato = Number("vibrato", 0), glideTime = Number("glide", length);
    // The vibrato has to fit the loop too: over 3 seconds, 5.5 swings a second become 17 / 3,
    // about 5.67.
    const double swing = Round(5.5);
    std::vector<double> voices{0};
    // Four voices at even distances: a detune of 9 gives -9, -3, 3 and 9 cents.
    if (detune > 0) voices = {-detune, -detune / 3, detune / 3, detune};
    for (const double partial : partials) {
      for (const double cents : voices) {
        double phase = Chance();
        // Several waves start at random phases so that their peaks don't pile up; a single one
        // starts at zero, without a jump.
        if (partials.size() * voices.size() == 1) phase = 0;
        const double factor = partial * pitch * std::pow(2, cents / 1200);
        // With a first partial of 1, a partial of 3 has faded to exp(-6) by the end, whatever the
        // length. In a loop nothing may fade, or its end wouldn't match its beginning.
        const double fade = loop > 0 ? 0 : (partial / partials[0] - 1) * 3 / length;
        for (size_t i = 0; i < samples.size(); i++) {
          const double time = double(i) / kRate;
          const double swung = 1 + vibrato * std::sin(2 * std::numbers::pi * swing * time);
          samples[i] +=
              static_cast<float>(std::sin(2 * std::numbers::pi * phase) * std::exp(-fade * time) / std::sqrt(partial));
          // The phase is summed up step by step, so a gliding frequency bends the wave without
          // breaking it.
          phase += Round(glide.At(time / glideTime) * factor) * swung / kRate;
        }
      }
    }
    return samples;
  }
  // Rounds a frequency so that its wave fits the loop exactly.
  double Round(double frequency) const { return loop > 0 ? std::round(frequency * loop) / loop : frequency; }

  Samples PlayNote() {
    // "held" is when the key is let go, "length" how long is rendered, so a shorter "held" leaves
    // time to ring out. Keys are whole: 2.7 semitones move the note by 2.
    const Note note{0, Number("held", length), Key(recipe["note"]) + static_cast<int>(semitones),
                    recipe.value("velocity", 100)};
    Stereo sound = Play({note}, instruments.Find(recipe.value("instrument", "")), length, recipe.value("room", 20));
    Add(sound[1], sound[0], 0);
    return CutStart(std::move(sound[0]));
  }

  Samples Hit() {
    const std::string file = kHits + recipe["hit"].get<std::string>() + ".flac";
    SF_INFO info{};
    const std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> stream(sf_open(file.c_str(), SFM_READ, &info), sf_close);
    if (!stream) throw std::runtime_error(file + " can't be read");
    Samples all(static_cast<size_t>(info.frames * info.channels)), recorded(static_cast<size_t>(info.frames));
    sf_readf_float(stream.get(), all.data(), info.frames);
    // Channels are summed, not averaged; Make sets the level afterwards anyway.
    for (size_t i = 0; i < all.size(); i++) recorded[i / static_cast<size_t>(info.channels)] += all[i];
    recorded.erase(recorded.begin(), recorded.begin() + static_cast<std::ptrdiff_t>(
                                                            std::min(Frames(Number("from", 0)), recorded.size())));
    recorded = CutStart(std::move(recorded));

    // Recorded frames per frame made. At equal rates, an octave up gives 2, and the hit lasts half
    // as long.
    const double step = Number("pitch", 1) * pitch * info.samplerate / kRate;
    // When frames are skipped, frequencies too high for the result would fold back as false tones,
    // so they go first.
    if (step > 1) Filter(recorded, Glide(0.45 * info.samplerate / step), Pass::Low);
    // The second limit keeps `left` inside the recording.
    Samples samples(std::min(Frames(Number("length", 10)), static_cast<size_t>(double(recorded.size()) / step)));
    for (size_t i = 0; i < samples.size(); i++) {
      const double place = double(i) * step;
      const auto left = static_cast<size_t>(place);
      const float next = left + 1 < recorded.size() ? recorded[left + 1] : 0;
      // Place 2.25 takes three quarters of frame 2 and a quarter of frame 3.
      samples[i] = recorded[left] + (next - recorded[left]) * static_cast<float>(place - double(left));
    }
    return samples;
  }

  // Drops what comes before the first sample above 3% of the peak, so the sound starts without
  // delay. Pure silence comes back empty.
  static Samples CutStart(Samples samples) {
    const float quiet = Peak(samples) * 0.03f;
    const auto start = std::find_if(samples.begin(), samples.end(), [&](float x) { return std::abs(x) > quiet; });
    samples.erase(samples.begin(), start);
    return samples;
  }

  // Louder and softer at random, a new goal each `time` seconds.
  void Flutter(Samples& samples, double time) {
    double from = 1, to = 1;
    const size_t span = std::max<size_t>(Frames(time), 1);
    for (size_t i = 0; i < samples.size(); i++) {
      // The first span starts from full level; goals lie between 0.25 and 1.
      if (i % span == 0) from = to, to = 0.25 + 0.75 * Chance();
      const double part = double(i % span) / double(span);
      // This curve is flat at both ends of a span, so the level turns without a kink at each goal.
      samples[i] *= static_cast<float>(from + (to - from) * part * part * (3 - 2 * part));
    }
  }

  // Rises within "attack", then dies away; recorded and played ones do so by themselves and only end softly.
  void Shape(Samples& samples) {
    const bool isMade = !recipe.contains("note") && !recipe.contains("hit");
    // A decay of 6 means exp(-6), about 0.0025, at the end of the sound, however long it is.
    const double attack = Number("attack", isMade ? 0.002 : 0), decay = Number("decay", isMade ? 6 : 0);
    const size_t frames = samples.size(), rise = Frames(attack);
    // Made sounds fade over their last 30 ms, or a third if they are very short; the others over
    // their whole second half.
    const size_t end = isMade ? std::min(Frames(0.03), frames / 3) : frames / 2;
    for (size_t i = 0; i < frames; i++) {
      double level = i < rise ? double(i) / double(rise) : 1;
      // Here `i` is above `rise`, so the divisor is positive even when the attack outlasts the
      // sound.
      if (i > rise) level *= std::exp(-decay * double(i - rise) / double(frames - rise));
      if (frames - i <= end) level *= std::pow(double(frames - i - 1) / double(end), isMade ? 1 : 2);
      samples[i] *= static_cast<float>(level);
    }
  }

  // Joins end and beginning. Noise adds up by power, tones go on exactly where they were.
  void CloseLoop(Samples& samples) const {
    const bool isTone = recipe.contains("tone");
    const size_t fade = Frames(kLoopFade), frames = Frames(loop);
    for (size_t i = 0; i < fade; i++) {
      const double part = double(i) / double(fade);
      // Halfway, noise gets about 0.71 of both parts, whose squares add up to 1; tones get 0.5 of
      // each, since both parts are in phase.
      const double in = isTone ? part : std::sin(part * std::numbers::pi / 2);
      const double out = isTone ? 1 - part : std::cos(part * std::numbers::pi / 2);
      // Frame 0 becomes what followed the last frame kept, so the jump back can't be heard.
      samples[i] = static_cast<float>(samples[i] * in + samples[frames + i] * out);
    }
    samples.resize(frames);
  }

  const Json& recipe;
  // `pitch` is the factor for `semitones`: 12 give 2. Tone and Hit multiply by it, while PlayNote
  // adds the semitones to a key.
  double pitch, semitones;
  std::mt19937 random;
  double loop, length;
  const Instruments& instruments;
};

}  // namespace

Samples MakeLayer(const Json& recipe, double semitones, unsigned seed, double loop, const Instruments& instruments) {
  return Layer(recipe, semitones, seed, loop, instruments).Make();
}
