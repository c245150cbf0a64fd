#include <sndfile.h>

#include <cstdio>
#include <deque>
#include <filesystem>
#include <fstream>
#include <map>

#include "Bench.h"
#include "Meter.h"
#include "Runs.h"
#include "audio/engine/Core.h"
#include "base/scenes/SceneTransitionManager.h"
#include "engine/App.h"
#include "engine/audio/Audio.h"
#include "engine/audio/AudioClip.h"
#include "engine/content/Template.h"
#include "engine/core/Error.h"
#include "engine/core/Random.h"
#include "engine/world/Pointer.h"
#include "menu/Explorer.h"
#include "player/items/ItemKinds.h"
#include "run/Pilot.h"

using engine::Audio;

namespace {

constexpr int kFramesASecond = 60;

// Writes a stereo WAV file.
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
    (Contexts::sharedInstance().game.playerEntity() ? run : menu).Hear(heard.data(), now);
  }
  std::string Loudness() const { return "menu " + menu.Tell() + "; run " + run.Tell(); }
  double Seconds() const { return static_cast<double>(frames) / Audio::kSampleRate; }

 private:
  static constexpr int kStep = 48;

  SNDFILE* file;
  Meter menu, run;
  sf_count_t frames = 0;
  int due = 0;
};

// When sounds begin, and how often. Sounds whose names differ only in a number count as one.
class Starts {
 public:
  explicit Starts(const std::string& path) : list(path) {
    Audio::OnStart->Add({}, [this](const engine::AudioClip& clip) { now.push_back(clip.Name()); });
  }
  ~Starts() { Audio::OnStart->Clear(); }
  Starts(const Starts&) = delete;
  Starts& operator=(const Starts&) = delete;

  void Write(double seconds) {
    if (now.empty()) return;
    list << fmt::format("{:8.2f}", seconds);
    for (const std::string& name : now) {
      list << ' ' << name;
      Count(name.substr(0, name.find_last_not_of("_0123456789") + 1), seconds);
    }
    list << '\n';
    now.clear();
  }
  // Names the most frequent sound, or all that come too often.
  std::string Tell() const {
    std::string most = "nothing", tiring;
    size_t record = 0;
    for (const auto& [name, sound] : sounds) {
      const std::string told = fmt::format("{} {} ({:.0f} s)", sound.most, name, sound.when);
      if (sound.most > record) record = sound.most, most = told;
      if (sound.most > kAllowed) tiring += (tiring.empty() ? "" : ", ") + told;
    }
    return tiring.empty() ? "most often within a second: " + most : "TOO OFTEN within a second: " + tiring;
  }

 private:
  static constexpr size_t kAllowed = 8;  // within a second, or it tires
  struct Sound {
    std::deque<double> lately;  // starts within the last second
    size_t most = 0;
    double when = 0;
  };

  void Count(const std::string& name, double seconds) {
    Sound& sound = sounds[name];
    sound.lately.push_back(seconds);
    while (sound.lately.front() < seconds - 0.999) sound.lately.pop_front();
    if (sound.lately.size() > sound.most) sound.most = sound.lately.size(), sound.when = seconds;
  }

  std::ofstream list;
  std::vector<std::string> now;  // sounds that began in this frame
  std::map<std::string, Sound> sounds;
};

// By somebody rich, or half of the menu would stay silent.
void TapThroughMenu(int seed, const std::function<void()>& step) {
  constexpr int kTaps = 150, kPause = 2 * kFramesASecond;  // most of what a tap sets off is heard
  constexpr engine::Vec2 kAnywhere{500, 300};
  Currency(ItemType::Gold, 1e6).Gain(ContextCategory::Null);
  Currency(ItemType::Gem, 1e4).Gain(ContextCategory::Null);
  Explorer explorer(seed);
  explorer.BeginVisit(true);
  for (int tap = 0; tap < kTaps; tap++) {
    if (!explorer.Tap()) {
      if (Explorer::PlayButton()) {
        explorer.BeginVisit(true);  // looks around once more
      } else {                      // some screens accept any tap
        engine::Pointer::Feed({engine::Pointer::Change::Press, 0, kAnywhere});
        engine::Pointer::Feed({engine::Pointer::Change::Release, 0, kAnywhere});
      }
    }
    for (int i = 0; i < kPause; i++) step();
  }
}

}  // namespace

void RecordRun(const std::string& manner, int stage, int seed, const std::string& part) {
  engine::Random::Seed(seed);
  Runs::ComeTo(stage - 1);
  std::make_shared<ItemKey>()->Gain(ContextCategory::Null);  // opens the shop
  engine::Assets::Load<engine::Template>("sounds/boot")->Copy();
  engine::App::Step(1.0 / kFramesASecond);
  SceneTransitionManager::LoadNewScene(SceneEnum::UI);  // home once more, now with its music
  Runs::AwaitScene();
  Audio::DriveByHand();
  const std::string file = fmt::format("build/runs/{}-{}-{}{}", manner, stage, seed, part.empty() ? "" : "-" + part);
  std::filesystem::create_directories(GAME_FOLDER "/build/runs");
  std::string loudness, starts;
  {
    Tape tape(GAME_FOLDER "/" + file + ".wav");
    Starts begun(GAME_FOLDER "/" + file + ".txt");
    const auto step = [&] {
      quellon::audio::Core::MuteMusic(part == "effects");  // again and again: the switches in the menu are tapped, too
      quellon::audio::Core::MuteSfx(part == "music");
      engine::App::Step(1.0 / kFramesASecond);
      begun.Write(tape.Seconds());
      tape.Record();
    };
    for (int i = 0; i < 5 * kFramesASecond; i++) step();
    if (manner != "home") Pilot(Pilot::Named(manner), seed).PlayRun(step);
    TapThroughMenu(seed, step);
    for (int i = 0; i < 5 * kFramesASecond; i++) step();
    loudness = tape.Loudness();
    starts = begun.Tell();
  }
  std::printf("%s.wav and .txt, what was heard when: %s; %s\n", file.c_str(), loudness.c_str(), starts.c_str());
  ResetGame();
}
