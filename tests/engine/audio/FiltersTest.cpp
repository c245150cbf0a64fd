/*
 * Sends tones and clicks through the filters of a source and measures how loud single frequencies
 * are before, during and after a change. Each setting is made on `source.filters` and takes hold
 * while Hear renders, so the first Hear after it is mostly there to let the filter settle or a
 * tail go by. The last test leaves out sources and mixer: it drives a FilterChain step by step and
 * compares a table of its answers with a golden record, to catch changes of sound that no single
 * assertion names.
 */
#include "Golden.h"
#include "SoundTest.h"
#include "engine/audio/Filters.h"
#include "engine/audio/Mixer.h"

using namespace engine;

class FiltersTest : public SoundTest {
 protected:
  // For amplitudes, not powers: half is -6 and a tenth is -20. 0 gives minus infinity, so whoever
  // may have silence must add something first.
  static double Decibels(double factor) { return 20 * std::log10(factor); }
  // Just the sample at 0 is set, so whatever is heard later was made by a filter.
  static Clip Impulse() {
    return Make(0.01, [](double t) { return t == 0 ? 0.5 : 0; });
  }
  // Seconds within the last Hear, which must have been at least as long as `to`: nothing checks
  // the range.
  double LoudestBetween(double from, double to) const {
    return Peak(
        {left.begin() + static_cast<ptrdiff_t>(from * kRate), left.begin() + static_cast<ptrdiff_t>(to * kRate)});
  }
};

TEST_F(FiltersTest, CutoffsTakeAwayWhatLiesBeyondThem) {
  using Cutoff = AudioFilters::Cutoff;
  // Two octaves beyond the cutoff 24 dB are missing, 12 for each. A resonance of 10 adds 20 dB at
  // the cutoff: -3 + 20 = 17. Where both filters work, their losses add up: an octave beyond each
  // of them is -12.3, together -24.6.
  struct {
    std::optional<Cutoff> low, high;
    double frequency, decibels;
  } const cases[] = {
      {Cutoff{1000}, {}, 100, 0},         {Cutoff{1000}, {}, 1000, -3},
      {Cutoff{1000}, {}, 4000, -24},      {Cutoff{1000, 10}, {}, 1000, 17},
      {{}, Cutoff{1000}, 10000, 0},       {{}, Cutoff{1000}, 1000, -3},
      {{}, Cutoff{1000}, 250, -24},       {Cutoff{500}, Cutoff{2000}, 1000, -24.6},
      {Cutoff{22000}, Cutoff{10}, 50, 0},
  };
  for (const auto& [low, high, frequency, decibels] : cases) {
    AudioSource& source = Source(Tone(1, frequency, 0.05), true);
    source.filters.lowPass = low;
    source.filters.highPass = high;
    source.Play();
    Hear(0.1);
    Hear(0.5);
    EXPECT_NEAR(Decibels(Of(frequency, left) / 0.05), decibels, 0.7) << frequency;
    source.Stop();
    Hear(0.02);
  }
}

// Whatever the filter missed while it was off.
TEST_F(FiltersTest, ACutoffThatComesBackDoesNotClick) {
  AudioSource& source = Source(Tone(9, 130, 0.4), true);  // the phase differs from frame to frame
  source.Play();
  Hear(0.1);
  for (int i = 0; i < 12; i++) {
    source.filters.lowPass = i % 2 ? std::optional<AudioFilters::Cutoff>() : AudioFilters::Cutoff{300};
    LargestStep();
    // 0.1 seconds hold 13 whole waves of 130 Hz, and each 0.02 more adds 2.6. So the next change
    // meets the wave at another phase than the last one did, and a click can't hide at a zero.
    Hear(0.1 + i * 0.02);
    EXPECT_LT(LargestStep(), 0.02f) << i;
  }
}

TEST_F(FiltersTest, AnEchoOutlastsItsClipButNotAStop) {
  AudioSource& source = Source(Impulse());
  source.filters.echo = {.decay = 0.5f, .delay = 500};
  source.Play();
  Hear(1.2);
  // The clip has been over since 0.01 seconds; the echo alone doesn't count as playing.
  EXPECT_FALSE(source.IsPlaying());
  const size_t late = Audio::kSampleRate / 1000;  // the delay of the limiter
  EXPECT_NEAR(left[late], 0.5, 1e-3);
  // The first echo is as loud as the click. The decay of 0.5 counts from the second one on, which
  // leaves 0.25.
  EXPECT_NEAR(left[late + kRate / 2], 0.5, 1e-3);
  EXPECT_NEAR(left[late + kRate], 0.25, 1e-3);
  EXPECT_EQ(LoudestBetween(0.6, 0.9), 0);

  // The first click began 1.2 seconds ago, and its echoes of 0.125 and 0.0625 come at 1.5 and 2.
  // This one would have an echo of 0.5 at 1.7, which the Stop must take away. A clip of 2 seconds
  // is still playing when it is stopped.
  source.clip = Make(2, [](double t) { return t == 0 ? 0.5 : 0; });
  source.Play();
  Hear(0.1);
  source.Stop();
  Hear(1);
  EXPECT_NEAR(Peak(left), 0.125f, 1e-3);  // only the echoes of the first sound are left
}

TEST_F(FiltersTest, AnEchoThatIsAddedLaterOutlastsItsClipToo) {
  AudioSource& source = Source(Tone(0.4, 500));
  source.Play();
  Hear(0.1);
  source.filters.echo = {.decay = 0.5f, .delay = 500};
  Hear(0.55);
  // Measures from 0.65 to 0.75 seconds, when the clip has been over since 0.4. What sounds there
  // was played between 0.15 and 0.25, after the echo was added at 0.1.
  Hear(0.1);
  EXPECT_NEAR(Of(500, left), 0.25, 0.01);
}

TEST_F(FiltersTest, AReverbDecaysInItsTimeAndTheHighsBefore) {
  AudioSource& source =
      Source(Make(0.3, [](double t) { return 0.3 * std::sin(3000 * t) + 0.3 * std::sin(40000 * t); }));
  source.filters.reverb = {.dryLevel = -10000, .decayTime = 2, .decayHighsRatio = 0.25f};
  source.Play();
  Hear(0.5);
  // The clip is made of sin(3000 t) and sin(40000 t), so the frequencies are told in radians a
  // second; divided by 2 pi they are 477 and 6366 Hz.
  const auto strength = [this](double frequency) { return Of(frequency / 2 / std::numbers::pi, left); };
  Hear(0.2);
  const double low = strength(3000), high = strength(40000);
  const double before = std::hypot(Peak(left), 0);
  EXPECT_GT(before, 0.02);
  Hear(0.8);
  Hear(0.2);  // measured a second after `before`
  // A decay time is the time for 60 dB, so one second of two makes 30. With a ratio of 0.25 the
  // highs need just half a second for their 60 dB, and so fall well behind the lows.
  EXPECT_NEAR(Decibels(Peak(left) / before), -30, 8);
  EXPECT_LT(Decibels(strength(40000) / high), Decibels(strength(3000) / low) - 20);
  Hear(3);
  Hear(0.1);
  // Exactly 0: the tail comes to an end and doesn't go on in ever smaller numbers.
  EXPECT_EQ(Peak(left), 0);
}

TEST_F(FiltersTest, WhatIsAtOneSideStaysThere) {
  const std::pair<const char*, AudioFilters> filters[] = {{"low pass", {.lowPass = {{2000}}}},
                                                          {"high pass", {.highPass = {{100}}}},
                                                          {"echo", {.echo = {{.delay = 100}}}},
                                                          {"distortion", {.distortion = {{0.5f}}}},
                                                          {"reverb", {.reverb = AudioFilters::Reverb()}},
                                                          {"chorus", {.chorus = AudioFilters::Chorus()}}};
  for (const auto& [name, filter] : filters) {
    for (const size_t side : {0, 1}) {
      std::vector<int16_t> samples(2 * kRate);
      for (size_t i = side; i < samples.size(); i += 2) {
        // `i` counts samples of both channels, two to a frame, so pi * i is 2 pi times the frame,
        // and this is a tone of 500 Hz at one side. The other side stays 0.
        samples[i] = static_cast<int16_t>(8000 * std::sin(std::numbers::pi * 500 * static_cast<double>(i) / kRate));
      }
      AudioSource& source = Source(std::make_shared<AudioClip>("test", std::move(samples), 2, kRate), true);
      source.filters = filter;
      source.Play();
      Hear(0.5);
      const std::vector<float>&there = side == 0 ? left : right, &beyond = side == 0 ? right : left;
      EXPECT_GT(Of(500, there), 0.05) << name;
      // Reverb and chorus may carry something across, so the other side need not be silent, only
      // clearly weaker.
      EXPECT_GT(Of(500, there), 1.5 * Of(500, beyond)) << name;
      source.Stop();
      // Long enough for the longest tail here to die away, or the next filter would be measured
      // together with it.
      Hear(3);
    }
  }
}

TEST_F(FiltersTest, DistortionAddsOvertonesAndAChorusSpreadsTheTone) {
  AudioSource& source = Source(Tone(1, 500, 0.4), true);
  source.filters.distortion = {0.8f};
  source.Play();
  Hear(0.1);
  Hear(0.5);
  // Three times 500 Hz: the clip has nothing there, so the distortion has made it.
  EXPECT_GT(Of(1500, left), 0.1);
  source.filters = {};
  source.filters.chorus = {.dryMix = 0, .rate = 2, .depth = 0.1f};
  Hear(0.2);
  Hear(1);
  // The chorus bends the pitch up and down, so less is left at exactly 500 Hz, although the peak
  // shows that the sound as a whole is still loud.
  EXPECT_LT(Of(500, left), 0.4);
  EXPECT_GT(Peak(left), 0.3);
  EXPECT_LT(Of(1500, left), 0.01);
  source.Stop();

  AudioSource& click = Source(Impulse());
  // One voice at full loudness that doesn't swing, so the click comes back once and its time can
  // be checked.
  click.filters.chorus = {.dryMix = 0, .wetMix1 = 1, .wetMix2 = 0, .wetMix3 = 0, .delay = 40, .depth = 0};
  Hear(1);
  click.Play();
  Hear(0.1);
  EXPECT_EQ(LoudestBetween(0, 0.04), 0);
  // The window of 3 milliseconds has room for the one that the limiter delays everything by.
  EXPECT_GT(LoudestBetween(0.04, 0.043), 0.4) << "after its delay";
}

// What comes of a click at the left, at five times: how loud, in decibels, are its lows, middle and highs there, and
// its middle at the right.
TEST_F(FiltersTest, EachSettingSoundsAsBefore) {
  using Reverb = AudioFilters::Reverb;
  using Chorus = AudioFilters::Chorus;
  // A plain setting with one thing changed. Each line of the record can be compared with that of
  // the plain hall, and a difference belongs to that one thing. The choir below works likewise.
  const auto hall = [](const std::function<void(Reverb&)>& change) {
    Reverb reverb{.dryLevel = -10000, .decayTime = 0.5f, .reflectionsLevel = -600, .reverbDelay = 0.01f};
    change(reverb);
    return AudioFilters{.reverb = reverb};
  };
  const auto choir = [](const std::function<void(Chorus&)>& change) {
    Chorus chorus{
        .dryMix = 0, .wetMix1 = 0.5f, .wetMix2 = 0.3f, .wetMix3 = 0.2f, .delay = 20, .rate = 20, .depth = 0.5f};
    change(chorus);
    return AudioFilters{.chorus = chorus};
  };
  const std::pair<const char*, AudioFilters> cases[] = {
      {"nothing", {}},
      {"hall", hall([](Reverb&) {})},
      {"hall, with the click itself", hall([](Reverb& r) { r.dryLevel = -600; })},
      {"hall, quieter", hall([](Reverb& r) { r.room = -1000; })},
      {"hall, dull", hall([](Reverb& r) { r.roomHighs = -2000; })},
      {"hall, thin", hall([](Reverb& r) { r.roomLows = -2000; })},
      {"hall, long", hall([](Reverb& r) { r.decayTime = 2; })},
      {"hall, highs last", hall([](Reverb& r) { r.decayHighsRatio = 1; })},
      {"hall, no first walls", hall([](Reverb& r) { r.reflectionsLevel = -10000; })},
      {"hall, far walls", hall([](Reverb& r) { r.reflectionsDelay = 0.05f; })},
      {"hall, only first walls", hall([](Reverb& r) { r.reverbLevel = -10000; })},
      {"hall, late", hall([](Reverb& r) { r.reverbDelay = 0.1f; })},
      {"hall, highs from 1000 Hz on", hall([](Reverb& r) { r.highsReference = 1000, r.roomHighs = -2000; })},
      {"hall, lows up to 2000 Hz", hall([](Reverb& r) { r.lowsReference = 2000, r.roomLows = -2000; })},
      {"hall, not diffuse", hall([](Reverb& r) { r.diffusion = 0; })},
      {"hall, not dense", hall([](Reverb& r) { r.density = 0; })},
      {"choir", choir([](Chorus&) {})},
      {"choir, with the click itself", choir([](Chorus& c) { c.dryMix = 0.5f; })},
      {"choir, late", choir([](Chorus& c) { c.delay = 60; })},
      {"choir, slow", choir([](Chorus& c) { c.rate = 1; })},
      {"choir, even", choir([](Chorus& c) { c.depth = 0; })},
      {"echo", {.echo = {{.decay = 0.5f, .delay = 50}}}},
      {"echo, without the click itself", {.echo = {{.decay = 0.8f, .delay = 50, .dryMix = 0, .wetMix = 0.5f}}}},
      {"distorted", {.distortion = {{0.7f}}}},
      {"all", {.lowPass = {{3000, 2}}, .highPass = {{500}}, .echo = {{.delay = 90}}, .reverb = Reverb()}},
  };
  std::string text;
  for (const auto& [name, filters] : cases) {
    // New for each case, so that no tail runs into the next one. The chain works in this memory
    // and is declared after it, so it goes first.
    const auto memory = MakeFilterMemory();
    FilterChain chain;
    chain.To(filters, memory.get(), 0);
    text += fmt::format("{}, for {:.2f} s:", name, static_cast<double>(filters.TailFrames()) / kRate);
    // `step` and `from` live on from window to window: the chain runs through without a break, and
    // each window takes up where the last one ended.
    for (int step = 0, from = 0; const int to : {10, 40, 100, 250, 500}) {  // milliseconds
      left.clear(), right.clear();
      for (; step < to; step++) {
        // Only the first number is set, which is the left side of the first frame; the rest is
        // filled with 0.
        float stereo[2 * Mixer::kStep]{step == 0 ? 0.3f : 0};
        chain.Process(stereo);
        for (size_t i = 0; i < std::size(stereo); i += 2) left.push_back(stereo[i]), right.push_back(stereo[i + 1]);
      }
      const auto told = [&](double frequency, const std::vector<float>& side) {
        // In a longer window the same click gives a smaller amplitude, so it is multiplied by the
        // window's length and set against the click's 0.3. The 1e-9 keeps log10 from 0, and what
        // is below -60 dB is told as -60.
        return fmt::format(" {:.0f}", std::max(Decibels(Of(frequency, side) * (to - from) / 0.3 + 1e-9), -60.0));
      };
      text += " |" + told(100, left) + told(1000, left) + told(8000, left) + told(1000, right);
      from = to;
    }
    text += "\n";
  }
  ExpectGolden("filters", text, 1);
}
