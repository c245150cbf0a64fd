#include "audio/engine/playback/AudioEmitter.h"

#include "audio/engine/diagnostics/Information.h"
#include "audio/engine/nodes/AudioNode.h"
#include "audio/engine/playback/AudioPlayer.h"
#include "audio/engine/playback/EngineAudioWrapper.h"
#include "audio/engine/playback/SoundbankManager.h"
#include "engine/core/Time.h"

namespace quellon::audio {

AudioEmitter* AudioEmitter::Create() {
  // Made by code, not from a template: loading nodes makes all names and modifiers be looked up anew.
  engine::SceneObject* const object = engine::SceneObject::Make("Audio Playback");
  object->SetActive(false);
  auto* const emitter = object->Add<AudioEmitter>();
  emitter->source = object->Add<engine::AudioSource>();
  emitter->node = object->Add<AudioNode>();
  emitter->node->IsPlaybackInstance = true;
  object->Renew();  // references to the emitter end with each use, from the first on
  object->SetActive(true);
  return emitter;
}

void AudioEmitter::Setup(engine::SceneObject* toFollow, AudioNode* leaf, const std::string& key,
                         const std::shared_ptr<const engine::AudioClip>& clip) {
  SoundbankManager* const manager = SoundbankManager::Instance();
  if (manager && (!toFollow || !toFollow->IsActiveInTree())) toFollow = &manager->Object();
  if (engine::SceneObject* const parent = manager ? &manager->Object() : toFollow) {
    if (Object().Parent() != parent) Object().SetParent(parent);
  }
  followed = toFollow;
  followedPlace.reset();
  leafNodeKey = key;
  if (leaf) {
    node->ParentOverride = leaf;
    leaf->RegisterExternalNodeForUpdates(*node);
    node->SetAudioCategory(leaf->GetCombinedCategory());
    const auto vary = [&](RangeParameter range, FloatParameter parameter, float unchanged) {
      const Range bounds = leaf->GetCombinedValue(range);
      if (bounds == Range(unchanged, unchanged)) return;
      node->SetParameterValueAndEnable(parameter, AudioPlayer::Draw(bounds), true);
    };
    vary(RangeParameter::VolumeRandomization, FloatParameter::Volume, 1);
    vary(RangeParameter::PitchRandomization, FloatParameter::Pitch, 1);
    vary(RangeParameter::PanRandomization, FloatParameter::PanStereo, 0);
  }
  source->clip = clip;
  node->UpdateAllParametersForAudioEmitter(this);
  if (followed) Follow();
}

void AudioEmitter::ResetForRecycling() {
  Stop();
  node->ResetForRecycling();
  OnPlaybackStopped = OnPlaybackCompleted = nullptr;
  Posted = nullptr;
  followed = nullptr;
  source->filters = {};
  source->curves = {};
  source->clip = nullptr;
  SmoothFading = false;
  Object().SetActive(false);
  Object().Renew();
}

// ---- Loudness

void AudioEmitter::SetVolume(float value) {
  latentVolume = value;
  source->volume = isMixerFading ? value : value * fadeFactor;
}

void AudioEmitter::SetFadeFactor(float value) {
  fadeFactor = value;
  SetVolume(latentVolume);
}

void AudioEmitter::StartFade(float from, float duration) {
  fadeStartTime = engine::Time::RealNow();
  fadeFactorAtStart = from;
  fadeDuration = static_cast<double>(duration);
  constexpr float kNoClick = 0.005f;
  if (SmoothFading && duration > 0) {
    source->Fade(from, FadeTarget(), duration);
  } else if (isMixerFading) {
    source->Fade(1, 1, kNoClick);
  }
  isMixerFading = SmoothFading && duration > 0;
  SetFadeFactor(from);
}

// ---- States

void AudioEmitter::ChangeState(Input input, float duration) {
  if (IsStopped() && input != Input::Play) return;
  struct Way {
    State fading, settled;
  };
  constexpr Way kToPlay{State::FadingToPlay, State::Playing}, kToPause{State::FadingToPause, State::Paused},
      kToStop{State::FadingToStop, State::Stopped};
  Way way = kToStop;
  if (input == Input::Play) way = kToPlay;
  if (input == Input::Pause) way = kToPause;
  if (input == Input::FadeCompleted) {
    if (!IsFading()) {
      throw engine::Error(fmt::format("{} has no transition on {}", engine::EnumName(state), engine::EnumName(input)));
    }
    if (state == State::FadingToPlay) way = kToPlay;
    if (state == State::FadingToPause) way = kToPause;
    duration = 0;
  }
  if (state == way.settled) return;
  if (duration <= 0) {
    Enter(way.settled);
  } else if (state == way.fading) {
    StartFade(fadeFactor, duration);
  } else {
    Enter(way.fading, duration);
  }
  if (input == Input::PlaybackCompleted && OnPlaybackCompleted) OnPlaybackCompleted(*this);
}

void AudioEmitter::Enter(State newState, float duration) {
  const State before = std::exchange(state, newState);
  switch (newState) {
    case State::Playing:
      if (before == State::FadingToPlay && isMixerFading && engine::Time::RealNow() - fadeStartTime >= fadeDuration) {
        SetFadeFactor(1);  // the mixer, some blocks behind, gets there by itself
      } else {
        StartFade(1, 0);
      }
      if (!source->IsPlaying()) source->Play();
      break;
    case State::FadingToPlay:
      StartFade(0, duration);
      source->Play();
      break;
    case State::FadingToPause:
    case State::FadingToStop:
      StartFade(fadeFactor, duration);
      break;
    case State::Paused:
      source->Pause();
      SetFadeFactor(0);
      break;
    case State::Stopped:
      source->Stop();
      SetFadeFactor(0);
      break;
  }
  Report(before);
  if (newState == State::Stopped && OnPlaybackStopped) OnPlaybackStopped(*this);
}

void AudioEmitter::Report(State before) const {
  const auto type = [&] {
    switch (state) {
      case State::Stopped:
        return InfoType::AudioEmitterStopped;
      case State::Playing:
        return before == State::FadingToPlay ? InfoType::AudioEmitterFadeInCompleted
                                             : InfoType::AudioEmitterPlayStarted;
      case State::Paused:
        return InfoType::AudioEmitterPaused;
      case State::FadingToPlay:
        return InfoType::AudioEmitterPlayStartedWithFadeIn;
      case State::FadingToPause:
        return InfoType::AudioEmitterFadingOutToPause;
      case State::FadingToStop:
        return InfoType::AudioEmitterFadingOutToStop;
    }
    return InfoType::AudioEmitterUnknownState;
  }();
  Logger::LogInformation(type, InfoString(source->clip ? source->clip->Name() : std::string_view()),
                         node->GetParentNode());
}

// ---- Each frame

// False when the object that it followed is gone: the sound ends, too.
bool AudioEmitter::Follow() {
  if (!followed) {
    if (!IsIndestructible) return false;
    followed = &Object();
  }
  if (followed == &Object()) return true;
  const uint32_t place = followed->TransformVersion();
  if (followedPlace != place) Object().SetPosition(followed->Position());
  followedPlace = place;
  return true;
}

void AudioEmitter::LateUpdate() {
  if (IsStopped()) return;
  if (!Follow()) return Stop();
  if (IsPaused()) return;
  if (IsFading()) {
    const double elapsed = engine::Time::RealNow() - fadeStartTime;
    const float part = static_cast<float>(std::clamp(elapsed / fadeDuration, 0.0, 1.0));
    SetFadeFactor(fadeFactorAtStart + (FadeTarget() - fadeFactorAtStart) * part);
    if (elapsed >= fadeDuration) ChangeState(Input::FadeCompleted, 0);
    if (IsStopped() || IsPaused()) return;
  }
  if (source->IsPlaying() || EngineAudioWrapper::ApplicationPaused()) return;
  // A sound that is fading out stops here: a loop would begin again.
  ChangeState(state == State::FadingToStop ? Input::Stop : Input::PlaybackCompleted, 0);
}

// ---- AudioEmitterPool

AudioEmitter* AudioEmitterPool::Get() {
  while (!pool.empty()) {
    AudioEmitter* const emitter = pool.back();
    pool.pop_back();
    if (!emitter) continue;  // the emitter went with its scene
    emitter->Object().SetActive(true);
    return emitter;
  }
  return AudioEmitter::Create();
}

void AudioEmitterPool::Release(AudioEmitter& emitter) {
  emitter.ResetForRecycling();
  pool.emplace_back(&emitter);
}

void AudioEmitterPool::Clear() {
  for (AudioEmitter* each : pool) {
    if (each) each->Object().Destroy();
  }
  pool.clear();
}

}  // namespace quellon::audio
