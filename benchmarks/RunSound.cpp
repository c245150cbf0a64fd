#include <sndfile.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>

#include "Bench.h"
#include "Meter.h"
#include "Runs.h"
#include "audio/engine/Core.h"
#include "audio/engine/diagnostics/Information.h"
#include "base/scenes/SceneTransitionManager.h"
#include "engine/App.h"
#include "engine/audio/Audio.h"
#include "engine/content/Template.h"
#include "engine/core/Error.h"
#include "engine/core/Random.h"
#include "engine/ui/Canvas.h"
#include "run/Pilot.h"
#include "ui/Popups.h"

using engine::Audio;

namespace {

constexpr int kFramesASecond = 60;

// A WAV file of two channels.
class Tape {
 public:
  explicit Tape(const std::string& path) {
    SF_INFO info{};
    info.samplerate = Audio::kSampleRate;
    info.channels = 2;
    info.format = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    file = sf_open(path.c_str(), SFM_WRITE, &info);
    if (!file) throw engine::Error(path + " can't be written");
  }
  ~Tape() { sf_close(file); }
  Tape(const Tape&) = delete;
  Tape& operator=(const Tape&) = delete;

  // What was heard during a frame of the game; what the mixer's steps leave over comes with the next one.
  void Record() {
    due += Audio::kSampleRate / kFramesASecond;
    const int now = due - due % kStep;
    due -= now;
    std::vector<float> heard(static_cast<size_t>(2 * now));
    Audio::Render(heard.data(), now);
    frames += sf_writef_float(file, heard.data(), now);
    meter.Hear(heard.data(), now);
  }
  std::string Loudness() const { return meter.Tell(); }
  double Seconds() const { return static_cast<double>(frames) / Audio::kSampleRate; }

 private:
  static constexpr int kStep = 48;

  SNDFILE* file;
  Meter meter;
  sf_count_t frames = 0;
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

// They let the music step back.
void ClosePopups() {
  for (CustomPopup* each : Popups::Layer().Object().GetAllInChildren<CustomPopup>()) {
    if (each->isOpen) each->Close();
  }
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
  for (int i = 0; i < 10 * kFramesASecond; i++) {  // one comes after the other
    engine::App::Step(1.0 / kFramesASecond);
    ClosePopups();
  }
  quellon::audio::Core::MuteMusic(part == "effects");
  quellon::audio::Core::MuteSfx(part == "music");
  const std::string file = fmt::format("build/runs/{}-{}-{}{}", manner, stage, seed, part.empty() ? "" : "-" + part);
  std::filesystem::create_directories(GAME_FOLDER "/build/runs");
  std::string loudness;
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
    if (manner == "home") {
      for (int i = 0; i < 60 * kFramesASecond; i++) step();
    } else {
      Pilot(Pilot::Named(manner), seed).PlayRun(step);
    }
    for (int i = 0; i < 5 * kFramesASecond; i++) step();
    loudness = tape.Loudness();
  }
  std::printf("%s.wav and .txt, what was heard when: %s\n", file.c_str(), loudness.c_str());
  ResetGame();
}
