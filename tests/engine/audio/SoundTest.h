#pragma once
#include <cmath>
#include <numbers>

#include "TestGame.h"
#include "engine/App.h"
#include "engine/audio/Audio.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/SceneObject.h"

// What the player would hear, sample by sample, after Audio::DriveByHand.
class Hearing {
 protected:
  static constexpr int kRate = engine::Audio::kSampleRate, kFrame = kRate / 50;

  // Frames of the game with their sound; each time that alone.
  void Hear(double seconds) {
    left.clear();
    right.clear();
    for (int i = 0; i < static_cast<int>(seconds * 50 + 0.5); i++) {
      engine::App::Step(0.02);
      Render(kFrame);
    }
  }
  void Render(int frames) {  // renders sound while the game stands still
    std::vector<float> block(static_cast<size_t>(2 * frames));
    engine::Audio::Render(block.data(), frames);
    for (size_t i = 0; i < block.size(); i += 2) {
      left.push_back(block[i]);
      right.push_back(block[i + 1]);
    }
  }

  static float Peak(const std::vector<float>& samples) {
    float peak = 0;
    for (const float each : samples) peak = std::max(peak, std::abs(each));
    return peak;
  }
  // The largest step between two samples, the last ones of an earlier time included: a click has a large one.
  float LargestStep() {
    float largest = 0;
    for (const float each : left) {
      largest = std::max(largest, std::abs(each - last));
      last = each;
    }
    return largest;
  }
  // How much of a frequency there is: the amplitude of its tone.
  static double Of(double frequency, const std::vector<float>& samples) {
    double real = 0, imaginary = 0;
    for (size_t i = 0; i < samples.size(); i++) {
      const double angle = 2 * std::numbers::pi * frequency * static_cast<double>(i) / kRate;
      real += samples[i] * std::cos(angle);
      imaginary += samples[i] * std::sin(angle);
    }
    return 2 * std::hypot(real, imaginary) / static_cast<double>(samples.size());
  }

  std::vector<float> left, right;
  float last = 0;
};

class SoundTest : public TestGame, protected Hearing {
 protected:
  using Clip = std::shared_ptr<const engine::AudioClip>;

  SoundTest() { engine::Audio::DriveByHand(); }

  static Clip Make(double seconds, const std::function<double(double)>& wave, int channels = 1, int rate = kRate) {
    std::vector<int16_t> samples;
    for (int i = 0; i < static_cast<int>(seconds * rate + 0.5) * channels; i++) {
      samples.push_back(static_cast<int16_t>(std::lround(wave(static_cast<double>(i / channels) / rate) * 32767)));
    }
    return std::make_shared<engine::AudioClip>("test", std::move(samples), channels, rate);
  }
  static Clip Tone(double seconds, double frequency, double loudness = 0.25, int rate = kRate) {
    return Make(seconds, [=](double t) { return loudness * std::sin(2 * std::numbers::pi * frequency * t); }, 1, rate);
  }
  static engine::AudioSource& Source(Clip clip, bool loops = false) {
    auto* source = engine::SceneObject::Make("sound")->Add<engine::AudioSource>();
    source->clip = std::move(clip);
    source->loops = loops;
    return *source;
  }
};
