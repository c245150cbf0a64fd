#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>

#include "Bench.h"
#include "Runs.h"
#include "audio/engine/Core.h"
#include "audio/engine/diagnostics/Information.h"
#include "base/scenes/SceneTransitionManager.h"
#include "engine/App.h"
#include "engine/audio/Audio.h"
#include "engine/content/Template.h"
#include "engine/core/Random.h"
#include "run/Pilot.h"

using engine::Audio;

namespace {

constexpr int kFramesASecond = 60;

// A WAV file of two channels. Its head tells the length, so it is written again at the end.
class Tape {
 public:
  explicit Tape(const std::string& path) : file(path, std::ios::binary) { WriteHead(); }
  ~Tape() { file.seekp(0), WriteHead(); }

  // What was heard during a frame of the game; what the mixer's steps leave over comes with the next one.
  void Record() {
    due += Audio::kSampleRate / kFramesASecond;
    const int frames = due - due % kStep;
    due -= frames;
    std::vector<float> heard(static_cast<size_t>(2 * frames));
    Audio::Render(heard.data(), frames);
    std::vector<int16_t> samples;
    for (const float each : heard) samples.push_back(static_cast<int16_t>(std::lround(each * 32767)));
    file.write(reinterpret_cast<const char*>(samples.data()), static_cast<std::streamsize>(2 * samples.size()));
    size += static_cast<uint32_t>(2 * samples.size());
  }
  double Seconds() const { return size / 4.0 / Audio::kSampleRate; }

 private:
  static constexpr int kStep = 48;

  void Write(uint32_t value, int bytes) {
    for (int i = 0; i < bytes; i++) file.put(static_cast<char>(value >> (8 * i)));
  }
  void WriteHead() {
    file << "RIFF", Write(36 + size, 4), file << "WAVEfmt ", Write(16, 4);
    Write(1, 2), Write(2, 2), Write(Audio::kSampleRate, 4), Write(4 * Audio::kSampleRate, 4), Write(4, 2), Write(16, 2);
    file << "data", Write(size, 4);
  }

  std::ofstream file;
  uint32_t size = 0;
  int due = 0;
};

// Which events were heard since it was asked last.
std::string NewEvents() {
  static engine::Static<std::map<std::string, int, std::less<>>> before;
  using quellon::audio::Information, quellon::audio::InfoType;
  const auto& now = Information::Instance().GetRecord(InfoType::ExecutedAudioEvent).AffectedAudioEvents;
  std::string names;
  for (const auto& [name, count] : now) {
    for (int& told = (*before)[name]; told < count; told++) names += " " + name;
  }
  return names;
}

}  // namespace

void RecordRun(const std::string& manner, int stage, int seed, const std::string& part) {
  engine::Random::Seed(seed);
  Audio::DriveByHand();
  Runs::ComeTo(stage - 1);
  engine::Assets::Load<engine::Template>("sounds/boot")->Copy();
  engine::App::Step(1.0 / kFramesASecond);
  SceneTransitionManager::LoadNewScene(SceneEnum::UI);  // once more, with its music
  Runs::AwaitScene();
  quellon::audio::Core::MuteMusic(part == "effects");
  quellon::audio::Core::MuteSfx(part == "music");
  const std::string file = fmt::format("build/runs/{}-{}-{}{}", manner, stage, seed, part.empty() ? "" : "-" + part);
  std::filesystem::create_directories(GAME_FOLDER "/build/runs");
  {
    Tape tape(GAME_FOLDER "/" + file + ".wav");
    std::ofstream list(GAME_FOLDER "/" + file + ".txt");
    const auto step = [&] {
      engine::App::Step(1.0 / kFramesASecond);
      const std::string events = NewEvents();
      if (!events.empty()) list << fmt::format("{:8.2f}{}\n", tape.Seconds(), events);
      tape.Record();
    };
    for (int i = 0; i < 5 * kFramesASecond; i++) step();
    Pilot(Pilot::Named(manner), seed).PlayRun(step);
    for (int i = 0; i < 5 * kFramesASecond; i++) step();
  }
  std::printf("%s.wav and .txt, what was heard when\n", file.c_str());
  ResetGame();
}
