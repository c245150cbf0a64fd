#pragma once
#include <array>
#include <memory>
#include <optional>

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixerGroup.h"
#include "engine/audio/Filters.h"
#include "engine/audio/Voice.h"
#include "engine/core/Component.h"
#include "engine/core/Curve.h"
#include "engine/data/Record.h"

namespace engine {

ENUM(AudioRolloffMode, Logarithmic, Linear, Custom)
ENUM(AudioSourceCurveType, CustomRolloff, SpatialBlend, ReverbZoneMix, Spread)

// Plays one sound at a time, in real time: no pause and no time scale touches it. Its settings may be written at any
// time, also while it sounds: they are read once a frame, and what would click glides there.
//
//   source->clip = clip;
//   source->Fade(0, 1, 2);  // goes on by itself, whatever becomes of the frames
//   source->Play();
//
// Whatever is cut off (Stop, a new Play, an object that is switched off) fades within 5 ms. An echo goes on when the
// clip came to its end by itself.
class AudioSource final : public Component {
 public:
  std::shared_ptr<const AudioClip> clip;  // for the next Play: what sounds already keeps its own
  // Other takes of the clip. Each Play swaps the clip for one of them by chance: none is heard twice in a row.
  List<std::shared_ptr<const AudioClip>> others = List<std::shared_ptr<const AudioClip>>::New();

  float volume = 1;  // 0: unheard, but time goes on, and it takes none of the voices that are heard at once
  float pitch = 1;   // changes the speed as well
  float pan = 0;     // -1 left, 1 right
  bool isMuted = false;
  bool loops = false;
  int priority = 128;  // 0 to 255; when there are too many sounds, the lowest numbers are heard
  std::shared_ptr<const AudioMixerGroup> group;
  AudioFilters filters;

  // For sounds that are asked for very often: a start counts only when the last one is so long ago, drawn anew at each
  // call, and has a pitch of its own. Both from, to.
  Vec2 startGap{0}, pitchRange{1};

  // The distance to the AudioListener counts as much as the blend says: 0 not at all, 1 fully.
  float spatialBlend = 0, dopplerLevel = 0;
  float minDistance = 1, maxDistance = 500;  // full volume up to there; no quieter from there on
  float spread = 0;                          // degrees: 0 a point, 180 all around
  AudioRolloffMode rolloffMode = AudioRolloffMode::Linear;
  // By distance, in place of the fixed values above; a curve without keys isn't used.
  std::array<Curve, 4> curves;
  Curve& CustomCurve(AudioSourceCurveType type) { return curves[static_cast<size_t>(type)]; }

  // Without effect: there are neither reverb zones nor effects of the listener.
  bool bypassesEffects = false, bypassesListenerEffects = false, bypassesReverbZones = false, isSpatialized = false;
  float reverbZoneMix = 1;

  void Play();  // from the start, also while it plays; a paused one goes on. Nothing while it is switched off
  void Pause();
  void Stop();
  bool IsPlaying() const;               // from the call of Play on, until the clip is over
  float PlaybackTime() const;           // seconds into the clip; 0 when it is stopped or over
  void SetPlaybackTime(float seconds);  // of what plays or is paused

  // From now on, beside the volume, and as smooth at 5 frames a second as at 60. What sounds already goes on from where
  // it stands, whatever `from` says. It stays at `to` until the next one: Fade(1, 1, 0) ends it.
  // A fade made by writing the volume in each frame lags in groups with `followSeconds`: use this one there.
  void Fade(float from, float to, float seconds);

  // Plays another clip beside the source's own, with its present settings. Nothing stops it, many may overlap.
  void PlayOnce(const std::shared_ptr<const AudioClip>& other, float volumeFactor = 1);

  void OnDisable() override { Stop(); }
  void OnRenew() override;
  RECORD(AudioSource, clip, others, volume, pitch, pan, isMuted, loops, priority, group, startGap, pitchRange,
         spatialBlend, dopplerLevel, minDistance, maxDistance, spread, rolloffMode)

 private:
  friend class Audio;
  void Measure(float seconds);  // call it once a frame
  bool Step();                  // tells the mixer what has changed; false once nothing plays
  VoiceSettings Settings(const AudioClip& sound) const;
  void Begin(double seconds);

  Voice voice;
  std::shared_ptr<const AudioClip> played;
  bool isPaused = false;
  AudioFade fade;
  double fadeStart = 0;
  float pitchFactor = 1;
  std::optional<double> lastStart;
  std::optional<float> distance;  // to the listener, in the last frame
  float approach = 0;             // how fast the distance shrinks
};

}  // namespace engine
