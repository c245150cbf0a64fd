#include "SoundTest.h"

using namespace engine;

class FiltersTest : public SoundTest {
 protected:
  static double Decibels(double factor) { return 20 * std::log10(factor); }
  static Clip Impulse() {
    return Make(0.01, [](double t) { return t == 0 ? 0.5 : 0; });
  }
  double LoudestBetween(double from, double to) const {
    return Peak(
        {left.begin() + static_cast<ptrdiff_t>(from * kRate), left.begin() + static_cast<ptrdiff_t>(to * kRate)});
  }
};

TEST_F(FiltersTest, CutoffsTakeAwayWhatLiesBeyondThem) {
  using Cutoff = AudioFilters::Cutoff;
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

TEST_F(FiltersTest, AnEchoOutlastsItsClipButNotAStop) {
  AudioSource& source = Source(Impulse());
  source.filters.echo = {.decay = 0.5f, .delay = 500};
  source.Play();
  Hear(1.2);
  EXPECT_FALSE(source.IsPlaying());
  const size_t late = Audio::kSampleRate / 1000;  // the limiter's
  EXPECT_NEAR(left[late], 0.5, 1e-3);
  EXPECT_NEAR(left[late + kRate / 2], 0.5, 1e-3);
  EXPECT_NEAR(left[late + kRate], 0.25, 1e-3);
  EXPECT_EQ(LoudestBetween(0.6, 0.9), 0);

  source.clip = Make(2, [](double t) { return t == 0 ? 0.5 : 0; });
  source.Play();
  Hear(0.1);
  source.Stop();
  Hear(1);
  EXPECT_NEAR(Peak(left), 0.125f, 1e-3);  // only the first one's are left
}

TEST_F(FiltersTest, AnEchoThatIsAddedLaterOutlastsItsClipToo) {
  AudioSource& source = Source(Tone(0.4, 500));
  source.Play();
  Hear(0.1);
  source.filters.echo = {.decay = 0.5f, .delay = 500};
  Hear(0.55);
  Hear(0.1);
  EXPECT_NEAR(Of(500, left), 0.25, 0.01);
}

TEST_F(FiltersTest, AReverbDecaysInItsTimeAndTheHighsBefore) {
  AudioSource& source =
      Source(Make(0.3, [](double t) { return 0.3 * std::sin(3000 * t) + 0.3 * std::sin(40000 * t); }));
  source.filters.reverb = {.dryLevel = -10000, .decayTime = 2, .decayHighsRatio = 0.25f};
  source.Play();
  Hear(0.5);
  const auto strength = [this](double frequency) { return Of(frequency / 2 / std::numbers::pi, left); };
  Hear(0.2);
  const double low = strength(3000), high = strength(40000);
  const double before = std::hypot(Peak(left), 0);
  EXPECT_GT(before, 0.02);
  Hear(0.8);
  Hear(0.2);  // a second later
  EXPECT_NEAR(Decibels(Peak(left) / before), -30, 8);
  EXPECT_LT(Decibels(strength(40000) / high), Decibels(strength(3000) / low) - 20);
  Hear(3);
  Hear(0.1);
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
        samples[i] = static_cast<int16_t>(8000 * std::sin(std::numbers::pi * 500 * static_cast<double>(i) / kRate));
      }
      AudioSource& source = Source(std::make_shared<AudioClip>("test", std::move(samples), 2, kRate), true);
      source.filters = filter;
      source.Play();
      Hear(0.5);
      const std::vector<float>&there = side == 0 ? left : right, &beyond = side == 0 ? right : left;
      EXPECT_GT(Of(500, there), 0.05) << name;
      EXPECT_GT(Of(500, there), 1.5 * Of(500, beyond)) << name;
      source.Stop();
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
  EXPECT_GT(Of(1500, left), 0.1);
  source.filters = {};
  source.filters.chorus = {.dryMix = 0, .rate = 2, .depth = 0.1f};
  Hear(0.2);
  Hear(1);
  EXPECT_LT(Of(500, left), 0.4);
  EXPECT_GT(Peak(left), 0.3);
  EXPECT_LT(Of(1500, left), 0.01);
  source.Stop();

  AudioSource& click = Source(Impulse());
  click.filters.chorus = {.dryMix = 0, .wetMix1 = 1, .wetMix2 = 0, .wetMix3 = 0, .delay = 40, .depth = 0};
  Hear(1);
  click.Play();
  Hear(0.1);
  EXPECT_EQ(LoudestBetween(0, 0.04), 0);
  EXPECT_GT(LoudestBetween(0.04, 0.043), 0.4) << "after its delay";
}
