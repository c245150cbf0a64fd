#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/audio/AudioSource.h"
#include "engine/core/Component.h"
#include "engine/data/Enum.h"

namespace quellon::audio {

class AudioNode;
class PostedAction;

// Plays one clip for one playback, and follows an object meanwhile. Afterwards it is used again: whoever knew it before
// finds his Ref empty.
class AudioEmitter final : public engine::Component {
 public:
  MEMBER_ENUM(State, Stopped, Playing, Paused, FadingToPlay, FadingToPause, FadingToStop)
  MEMBER_ENUM(Input, Play, Pause, Stop, FadeCompleted, PlaybackCompleted)

  static AudioEmitter* Create();
  // Takes over all settings of the leaf, with random values drawn for this playback.
  void Setup(engine::SceneObject* followed, AudioNode* leaf, const std::string& leafNodeKey,
             const std::shared_ptr<const engine::AudioClip>& clip);
  void ResetForRecycling();

  // In seconds; 0: at once.
  void Play(float fadeInDuration = 0) { ChangeState(Input::Play, fadeInDuration); }
  void Pause(float fadeOutDuration = 0) { ChangeState(Input::Pause, fadeOutDuration); }
  void Stop(float fadeOutDuration = 0) { ChangeState(Input::Stop, fadeOutDuration); }
  void ChangeState(Input input, float fadeDuration);

  State GetState() const { return state; }
  bool IsPlaying() const { return !IsStopped() && !IsPaused(); }
  bool IsPaused() const { return state == State::Paused; }
  bool IsStopped() const { return state == State::Stopped; }
  bool IsFading() const { return IsFadingIn() || IsFadingOut(); }
  bool IsFadingIn() const { return state == State::FadingToPlay; }
  bool IsFadingOut() const { return state == State::FadingToPause || state == State::FadingToStop; }

  AudioNode& Node() const { return *node; }
  engine::AudioSource& Source() const { return *source; }  // only the node changes its settings
  void SetVolume(float value);                             // the volume before fades are applied
  engine::SceneObject* FollowedSceneObject() const { return followed; }
  const std::string& LeafNodeKey() const { return leafNodeKey; }

  bool IsIndestructible = false;  // plays on when the followed object is gone
  bool SmoothFading = false;      // fades go on in the mixer, however slow the frames are
  std::shared_ptr<PostedAction> Posted;
  std::function<void(AudioEmitter&)> OnPlaybackStopped;    // called whenever the sound ends
  std::function<void(AudioEmitter&)> OnPlaybackCompleted;  // after OnPlaybackStopped, if the clip has played to its end

  void LateUpdate() override;
  void OnDisable() override { Stop(); }

 private:
  void Enter(State newState, float fadeDuration = 0);
  void StartFade(float from, float duration);
  float FadeTarget() const { return state == State::FadingToPlay ? 1 : 0; }
  void SetFadeFactor(float value);
  void Report(State before) const;
  bool Follow();

  AudioNode* node = nullptr;
  engine::AudioSource* source = nullptr;
  std::string leafNodeKey;
  engine::Ref<engine::SceneObject> followed;
  std::optional<uint32_t> followedPlace;  // version of the followed object's place at the last update

  State state = State::Stopped;
  float latentVolume = 1;  // the volume without the fade
  float fadeFactor = 1, fadeFactorAtStart = 0;
  double fadeStartTime = 0, fadeDuration = 0;
  bool isMixerFading = false;  // whether the mixer applies the fade
};

// Emitters that wait for their next clip.
class AudioEmitterPool {
 public:
  AudioEmitterPool() = default;
  ~AudioEmitterPool() { Clear(); }
  AudioEmitterPool(const AudioEmitterPool&) = delete;
  AudioEmitterPool& operator=(const AudioEmitterPool&) = delete;

  AudioEmitter* Get();
  void Release(AudioEmitter& emitter);
  void Clear();

 private:
  std::vector<engine::Ref<AudioEmitter>> pool;
};

}  // namespace quellon::audio
