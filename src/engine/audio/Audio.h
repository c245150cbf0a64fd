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
  static void RenewDevice();          // a device has come or gone: opens another one if the present one is lost
  static void SetHalted(bool value);  // while no frames come
  static Driver GetDriver();
  static void DriveByHand();                   // from now on only Render lets time pass
  static void Render(float* out, int frames);  // two channels that alternate, 48,000 frames a second, in steps of 48

  static double DspTime();  // seconds of sound since the start; stands still while halted
  static constexpr int kSampleRate = 48000, kRealVoices = 32, kVirtualVoices = 256;

  // Moves all groups to the snapshot's values, in real time. None: to those that they begin with.
  static void TransitionTo(std::shared_ptr<const AudioMixerSnapshot> snapshot, float seconds);
  // The volume of all groups that expose it under this name, also of later ones. Snapshots change it further.
  static void SetExposedVolume(std::string_view name, float factor);

  static inline Static<Event<const AudioClip&>> OnStart;  // each time that a sound begins

  static void BeginFrame(double realDelta);
  static void HandOver();  // call it once a frame

 private:
  friend class AudioListener;
  friend class AudioSource;
  static Mixer& GetMixer();
  static RandomGenerator& Chance();  // separate random numbers: sounds must not change the game
  static const SceneObject* Ears();  // null: nobody listens
  static void Collect();
  static int IndexOf(const std::shared_ptr<const AudioMixerGroup>& group);
  static void Add(AudioSource* source);  // the source plays from now on
  static void Remove(AudioSource* source);
  static void Add(const AudioListener* listener);
  static void Remove(const AudioListener* listener);
};

}  // namespace engine
