#pragma once
#include <memory>

#include "engine/core/Component.h"
#include "engine/data/Record.h"

namespace engine {

struct AudioClip {
  float seconds = 0;
  RECORD(AudioClip, seconds)
};

// Plays one sound at a time, in real time: no pause and no time scale touches it. It keeps the time of its clip and is
// silent: nothing mixes the sources yet.
class AudioSource final : public Component {
 public:
  std::shared_ptr<const AudioClip> clip;
  float volume = 1;
  bool isMuted = false;  // time goes on
  bool loops = false;

  void Play();  // from the start, also while it plays; a paused one goes on
  void Pause();
  void Stop();
  bool IsPlaying() const;      // from the call of Play on, until the clip is over
  float PlaybackTime() const;  // seconds into the clip; 0 when it is stopped or over
  float Pitch() const { return pitch; }
  void SetPitch(float value);  // the speed as well

  RECORD(AudioSource, volume, isMuted, loops, pitch)

 private:
  double Played() const;  // seconds of sound since the start, all rounds of a loop

  enum class State { Stopped, Playing, Paused };
  State state = State::Stopped;
  float pitch = 1;
  double played = 0, since = 0;  // how much until then, in real time
};

}  // namespace engine
