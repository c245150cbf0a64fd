#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "engine/audio/AudioMixerGroup.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"

namespace engine {

class AudioClip;
class AudioListener;
class AudioSource;
class Mixer;
class RandomGenerator;
class SceneObject;

// The program's sound as a whole. Everything asked for during a frame is handed over together right after LateUpdate
// and begins with the same sample.
class Audio {
 public:
  // What lets the time of sounds pass: the sound device, or the frames when there is none. Tests may do it by hand.
  enum class Driver { Frames, Device, Hand };
  static void OpenDevice();           // quietly stays with the frames where there is none
  static void CloseDevice();          // before scenes are unloaded; what sounds fades
  static void RenewDevice();          // one has come or gone: another one is opened where the old one is lost
  static void SetHalted(bool value);  // while no frames come
  static Driver GetDriver();
  static void DriveByHand();                   // from now on only Render lets time pass
  static void Render(float* out, int frames);  // two channels that alternate, 48,000 frames a second, in steps of 48

  static double DspTime();  // seconds of sound since the start; stands still while halted
  static constexpr int kSampleRate = 48000, kRealVoices = 32, kVirtualVoices = 256;

  // Moves all groups there, in real time. None: the state that they begin in.
  static void TransitionTo(std::shared_ptr<const AudioMixerSnapshot> snapshot, float seconds);
  // Of the groups that name it so, beside what snapshots do to them; also of those that come later.
  static void SetExposedVolume(std::string_view name, float factor);

  static inline Static<Event<const AudioClip&>> OnStart;  // each time that a sound begins

  static void BeginFrame(double realDelta);
  static void HandOver();  // once a frame

 private:
  friend class AudioListener;
  friend class AudioSource;
  static Mixer& GetMixer();
  static RandomGenerator& Chance();  // of its own: what is heard must not change what happens in the game
  static const SceneObject* Ears();  // null: nobody listens
  static void Collect();
  static int IndexOf(const std::shared_ptr<const AudioMixerGroup>& group);
  static void Add(AudioSource* source);  // it plays from now on
  static void Remove(AudioSource* source);
  static void Add(const AudioListener* listener);
  static void Remove(const AudioListener* listener);
};

}  // namespace engine
