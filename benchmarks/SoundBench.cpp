/*
 * Measures the sound system by its processor load, memory growth, delay and the drift between
 * layers of music. Most benches drive the audio by hand: they start sounds and then render a block
 * themselves, so the sound's time passes as fast as the processor allows. The delay alone needs an
 * opened device and real time. Horde plays made-up clips straight from sources, while the last
 * bench sends the same number of sounds through events, so the two loads can be compared.
 */
#include <chrono>
#include <cmath>
#include <filesystem>
#include <thread>

#include "Bench.h"
#include "audio/engine/Core.h"
#include "audio/engine/playback/AudioEmitter.h"
#include "engine/App.h"
#include "engine/audio/Audio.h"
#include "engine/audio/AudioSource.h"
#include "engine/content/Template.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Files.h"

using namespace engine;

namespace {

// Samples of several channels lie interleaved, so the index is divided by the channels to get the
// time. The peak of 12000 stays well within 16 bits. A fall of 0 keeps the tone even, as for the
// music; with 15 a hit of 0.3 s ends at exp(-4.5), about 1% of its start, so it stops without a
// click.
std::shared_ptr<const AudioClip> Make(double seconds, double fall, int channels) {
  std::vector<int16_t> samples(static_cast<size_t>(seconds * Audio::kSampleRate) * static_cast<size_t>(channels));
  for (size_t i = 0; i < samples.size(); i++) {
    const double time = static_cast<double>(i) / channels / Audio::kSampleRate;
    samples[i] = static_cast<int16_t>(12000 * std::exp(-fall * time) * std::sin(time * 3000));
  }
  return std::make_shared<AudioClip>("bench", std::move(samples), channels);
}

// A horde over three layers of music: 500 hits and 200 gems a second, each a sound of its own.
class Horde {
 public:
  Horde() {
    Audio::DriveByHand();
    const auto music = Make(20, 0, 2);
    for (int i = 0; i < 3; i++) {
      AudioSource& layer = Add(music);
      layer.priority = 0;
      layer.loops = true;
      layer.Play();
    }
    hit = Make(0.3, 15, 1);
    gem = Make(0.22, 20, 1);
    // With 14 starts a frame, a source has its turn again after about 14.3 frames, or 0.29 s. That
    // is just before a hit of 0.3 s ends, so nearly all 200 are kept busy.
    for (int i = 0; i < 200; i++) sources.push_back(&Add(hit));
  }

  void Play(int seconds) {
    for (int frame = 0; frame < seconds * 50; frame++) {
      // Fifty frames a second with 10 hits and 4 gems each make the 500 and 200.
      for (int i = 0; i < 14; i++) {
        AudioSource& source = *sources[next++ % sources.size()];
        source.clip = i < 10 ? hit : gem;
        // Eleven pitches from 0.9 to 1.1 in steps of 0.02, so that sounds started together differ.
        source.pitch = 0.9f + 0.02f * static_cast<float>(next % 11);
        source.Play();
      }
      Audio::HandOver();
      Audio::Render(out, kFrames);
    }
  }

 private:
  static AudioSource& Add(const std::shared_ptr<const AudioClip>& clip) {
    auto* source = SceneObject::Make("sound")->Add<AudioSource>();
    source->clip = clip;
    return *source;
  }

  // A fiftieth of a second, to match the 50 frames that Play counts for each second. The buffer
  // has twice as many floats, for two channels.
  static constexpr int kFrames = Audio::kSampleRate / 50;
  std::shared_ptr<const AudioClip> hit, gem;
  std::vector<AudioSource*> sources;
  size_t next = 0;
  float out[2 * kFrames];
};

const Bench mixer("sound-mixer", "% of a core, 500 hits and 200 gems a second over music, each a source of its own", 5,
                  [] {
                    Horde horde;
                    // The first second isn't timed, so that the sources are already busy when the
                    // clock starts.
                    horde.Play(1);
                    const double start = ProcessorTime();
                    horde.Play(10);
                    // Processor seconds over 10 s of sound, as a percentage: 0.3 s would be 0.3 /
                    // 10 * 100 = 3, hence the factor of 10.
                    return (ProcessorTime() - start) * 10;
                  });

const Bench growth("sound-growth", "MB, what two minutes of it need after the first seconds", 0.01, [] {
  Horde horde;
  horde.Play(5);
  // Taken after five seconds, when all sources have played, so that only what keeps growing is
  // counted. The two minutes then start 84,000 more sounds.
  const double before = MemoryInUse();
  horde.Play(120);
  return MemoryInUse() - before;
});

// The game's sounds, as its first scene brings them.
void LoadSounds() {
  Files::SetPersistentFolder((std::filesystem::temp_directory_path() / "bench").string());  // they hold the mutes
  Assets::Load<Template>("sounds/boot")->Copy();
  App::Step(0.02);
}

// SDL's driver without a loudspeaker asks for its blocks at the pace of a real device.
const Bench delay("sound-delay", "ms from a press to the device's buffer, the slowest of 60", 20, [] {
  using Clock = std::chrono::steady_clock;
  using Milliseconds = std::chrono::duration<double, std::milli>;
  // Has to be set before the device is opened, as SDL chooses its driver then.
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  Audio::OpenDevice();
  if (Audio::GetDriver() != Audio::Driver::Device) throw Error("there is no device to measure");
  LoadSounds();
  double slowest = 0;
  for (int i = 0; i < 60; i++) {
    std::this_thread::sleep_for(Milliseconds(20 + i % 10));  // anywhere within a block
    // The clock starts before the event is posted, so the posting and the game's step are part of
    // the delay.
    const auto start = Clock::now();
    const auto posted = quellon::audio::Core::PostEvent("ui_gen_button_select").GetLaunchedPlaybackInstances();
    App::Step(1.0 / 60);
    const auto passed = [start] { return Milliseconds(Clock::now() - start).count(); };
    // On a busy machine it may be over before anybody looks: then a second is told.
    while (posted.at(0)->Emitter->Source().PlaybackTime() == 0 && passed() < 1000) std::this_thread::yield();
    slowest = std::max(slowest, passed());
  }
  Audio::CloseDevice();
  unsetenv("SDL_AUDIODRIVER");
  return slowest;
});

const Bench step(
    "sound-step",
    "samples that the layers of music are apart after ten minutes with mutes, crowds and a minimised window", 0, [] {
      using namespace quellon::audio;
      Audio::DriveByHand();
      LoadSounds();
      const auto layers = Core::PostEvent("play_synced_music").GetLaunchedPlaybackInstances();
      const auto hit = Make(0.3, 15, 1);
      std::vector<AudioSource*> crowd;  // more sounds than can be heard at once
      for (int i = 0; i < 60; i++) crowd.push_back(SceneObject::Make("hit")->Add<AudioSource>());
      std::vector<float> out(2 * Audio::kSampleRate / 10);
      for (int i = 0; i < 6000; i++) {
        // A step is 0.1 s, so 6000 of them are ten minutes. The state changes every 7 s and the
        // mute every 11 s, so they meet in ever different ways.
        if (i % 70 == 0) Core::SetRealtimeState("Meta_Core", i % 140 == 0 ? "Core" : "Meta", 1);
        if (i % 110 == 0) Core::MuteMusic(i % 220 == 0);
        if (i % 1000 == 999) {  // the window is minimised for a minute
          App::OnPause().Raise("window", true);
          // A minute passes for the game in a single step, and no sound is rendered for it.
          App::Step(60);
          App::OnPause().Raise("window", false);
        }
        for (AudioSource* each : crowd) {
          each->clip = hit;
          // For one second in every five, all 60 sources start anew at each step.
          if (i % 50 < 10) each->Play();
        }
        App::Step(0.1);
        Audio::Render(out.data(), Audio::kSampleRate / 10);
      }
      float earliest = INFINITY, latest = 0;
      for (const auto& each : layers) {
        const float time = each->Emitter->Source().PlaybackTime();
        earliest = std::min(earliest, time);
        latest = std::max(latest, time);
      }
      // A single layer, or layers that all stand at 0, would show no difference and look like
      // perfect time.
      if (layers.size() < 2 || latest == 0) throw Error("the music has stopped");
      // Seconds become samples here; 0 means that the layers are exactly together.
      return static_cast<double>(latest - earliest) * Audio::kSampleRate;
    });

// Each is posted as an event, and the nodes say what is heard.
const Bench sound("sound", "% of a core, events of 500 hits and 200 gems a second over three layers of music", 5, [] {
  using namespace quellon::audio;
  Audio::DriveByHand();
  LoadSounds();
  Core::PostEvent("play_synced_music");
  Core::SetRealtimeState("Meta_Core", "Core");
  constexpr const char* kHits[] = {"gp_spell_fire_hit_small", "gp_spell_frost_hit_med", "gp_spell_lightning_hit_large",
                                   "gp_wpn_fire_sword_hit", "gp_spell_arcane_hit_small"};
  float out[2 * Audio::kSampleRate / 50];
  const auto play = [&](int seconds) {
    for (int frame = 0; frame < seconds * 50; frame++) {
      // Ten posts over five names, so each kind of hit sounds twice a frame.
      for (int i = 0; i < 10; i++) Core::PostEvent(kHits[i % 5]);
      for (int i = 0; i < 4; i++) Core::PostEvent("gp_item_xp");
      // Climbs from 0 to 0.98 within each second and then drops back, so the parameter never
      // rests.
      Core::SetRealtimeParameterInput("core_rush", static_cast<float>(frame % 50) / 50);
      App::Step(0.02);
      Audio::Render(out, Audio::kSampleRate / 50);
    }
  };
  play(1);
  const double start = ProcessorTime();
  play(10);
  return (ProcessorTime() - start) * 10;
});

}  // namespace
