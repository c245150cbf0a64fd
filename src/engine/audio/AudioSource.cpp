/*
 * Turns a source's settings and its place in the world into what one mixer voice needs. Play
 * chooses the clip and Begin starts a voice for it. From then on Audio calls Step, which sends
 * fresh Settings until the voice is over, and Measure, which supplies the speed for the Doppler
 * effect. `voice` and `played` belong together: while the voice isn't over, `played` is set, and
 * several methods rely on that without checking.
 */
#include "engine/audio/AudioSource.h"

#include <algorithm>
#include <cmath>
#include <glm/glm.hpp>

#include "engine/audio/Audio.h"
#include "engine/audio/Mixer.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"

namespace engine {

COMPONENT(AudioSource);

namespace {

constexpr float kSpeedOfSound = 340;  // units of the world a second

float Fall(AudioRolloffMode mode, const Curve& curve, float distance, float from, float to) {
  if (mode == AudioRolloffMode::Custom) return curve.keys.IsEmpty() ? 1 : curve.At(distance);
  const float near = std::max(from, 0.001f), place = std::clamp(distance, near, std::max(near, to));
  if (mode == AudioRolloffMode::Logarithmic) return near / place;
  return to > near ? (to - place) / (to - near) : distance <= near ? 1.0f : 0.0f;
}

}  // namespace

void AudioSource::Play() {
  if (!IsActiveAndEnabled()) return;
  Mixer& mixer = Audio::GetMixer();
  // Resuming is no new start: it draws no gap, pitch or clip and raises no OnStart.
  if (isPaused && !mixer.IsOver(voice)) {
    isPaused = false;
    mixer.Resume(voice);
    return;
  }
  if (startGap.y > 0) {
    const double now = Time::RealNow();
    const float gap = Audio::Chance().Range(startGap.x, startGap.y);
    // A refused call leaves what sounds untouched and doesn't move lastStart, so frequent calls
    // can't put off the next start for ever.
    if (lastStart && now - *lastStart < static_cast<double>(gap)) return;
    lastStart = now;
  }
  pitchFactor = pitchRange == Vec2(1) ? 1 : Audio::Chance().Range(pitchRange.x, pitchRange.y);
  isPaused = false;
  // The swap puts the clip used last among the others, so the next draw can't pick it before it
  // has been swapped back.
  if (others.Count() > 0) std::swap(clip, others[Audio::Chance().Range(0, others.Count())]);
  played = clip;
  Begin(0);
  if (clip) (*Audio::OnStart)(*clip);
}

void AudioSource::Begin(double seconds) {
  Audio::GetMixer().Stop(voice);
  voice = {};
  // Forgets the old distance: the first measurement after a start has nothing to compare with and
  // gives no Doppler effect.
  distance.reset();
  approach = 0;
  if (!played) return Audio::Remove(this);
  // What is left of a fade.
  const float gone = static_cast<float>(Audio::DspTime() - fadeStart);
  if (gone > 0) {
    // A new voice needs the fade from where it stands now. Fade(0, 1, 2) begun 0.5 s ago becomes
    // one from 0.25 to 1 in 1.5 s. With 0 seconds the first case applies, so nothing is divided by
    // zero.
    fade.from = gone >= fade.seconds ? fade.to : fade.from + (fade.to - fade.from) * gone / fade.seconds;
    fade.seconds = std::max(0.0f, fade.seconds - gone);
    fadeStart = Audio::DspTime();
  }
  // The position counts in frames of the clip's own rate: 1.5 s at 44,100 is frame 66,150.
  // Settings must be read after the fade was adjusted above.
  voice = Audio::GetMixer().Start(played, std::llround(seconds * played->Rate()), Settings(*played));
  Audio::Add(this);
}

void AudioSource::Pause() {
  if (!IsPlaying()) return;
  isPaused = true;
  Audio::GetMixer().Pause(voice);
}

void AudioSource::Stop() {
  // Once Step has seen the end of a clip, `played` is empty and the mixer isn't told to stop
  // anything.
  if (!played) return;
  Audio::GetMixer().Stop(voice);
  Audio::Remove(this);
  voice = {};
  played = nullptr;
  isPaused = false;
}

void AudioSource::OnRenew() {
  Stop();
  // A fade or start gap from earlier use must not reach into the renewed one.
  fade = {};
  lastStart.reset();
}

bool AudioSource::IsPlaying() const { return !isPaused && !Audio::GetMixer().IsOver(voice); }

float AudioSource::PlaybackTime() const {
  const Mixer& mixer = Audio::GetMixer();
  return mixer.IsOver(voice) ? 0 : static_cast<float>(mixer.Position(voice) / played->Rate());
}

void AudioSource::SetPlaybackTime(float seconds) {
  if (Audio::GetMixer().IsOver(voice)) return;
  Begin(static_cast<double>(std::clamp(seconds, 0.0f, played->Seconds())));
  // Begin starts a running voice, so a paused source has to be paused again.
  if (isPaused) Audio::GetMixer().Pause(voice);
}

void AudioSource::Fade(float from, float to, float seconds) {
  // The number rises with each call, so that two fades with equal values can still be told apart.
  fade = {from, to, seconds, fade.number + 1};
  fadeStart = Audio::DspTime();
}

void AudioSource::PlayOnce(const std::shared_ptr<const AudioClip>& other, float volumeFactor) {
  if (!IsActiveAndEnabled() || !other) return;
  VoiceSettings settings = Settings(*other);
  settings.left *= volumeFactor;
  settings.right *= volumeFactor;
  settings.fade = {};
  settings.loops = false;
  // The voice isn't kept, so Step never changes it and Stop can't reach it. That is why looping is
  // switched off above: nothing could end it.
  Audio::GetMixer().Start(other, 0, settings);
  (*Audio::OnStart)(*other);
}

bool AudioSource::Step() {
  Mixer& mixer = Audio::GetMixer();
  if (mixer.IsOver(voice)) {
    played = nullptr;
    isPaused = false;
    return false;
  }
  mixer.Change(voice, Settings(*played));
  return true;
}

void AudioSource::Measure(float seconds) {
  const SceneObject* const ears = Audio::Ears();
  if (dopplerLevel <= 0 || !ears || seconds <= 0) return;
  const float now = glm::distance(Object().Position(), ears->Position());
  // Positive when the two come closer: from 10 to 9.5 units in 0.02 s is 25 units a second.
  approach = distance ? (*distance - now) / seconds : 0;
  if (std::abs(approach) > kSpeedOfSound / 2) approach = 0;  // it has jumped: no Doppler effect
  distance = now;
}

VoiceSettings AudioSource::Settings(const AudioClip& sound) const {
  float loudness = isMuted ? 0 : std::max(volume, 0.0f), side = pan;
  float speed = std::max(pitch, 0.0f) * pitchFactor;
  const SceneObject* const ears = Audio::Ears();
  // A curve for the blend, entry 1, can make the sound spatial even when spatialBlend is 0.
  if (ears && (spatialBlend > 0 || !curves[1].keys.IsEmpty())) {
    const Vec3 way = Object().Position() - ears->Position();
    const float far = glm::length(way);
    const auto valueOf = [&](AudioSourceCurveType type, float plain) {
      const Curve& curve = curves[static_cast<size_t>(type)];
      return curve.keys.IsEmpty() ? plain : curve.At(far);
    };
    const float blend = std::clamp(valueOf(AudioSourceCurveType::SpatialBlend, spatialBlend), 0.0f, 1.0f);
    const float angle = glm::radians(valueOf(AudioSourceCurveType::Spread, spread));
    loudness *= glm::mix(1.0f, Fall(rolloffMode, curves[0], far, minDistance, maxDistance), blend);
    // A source that goes by close at hand changes sides gently.
    const float toTheSide = glm::dot(way, ears->Right()) / std::max({far, minDistance, 0.001f});
    // The spread narrows the sides: at 0 degrees the cosine is 1, at 180 it is 0 and the sound
    // sits in the middle.
    side = glm::mix(side, toTheSide * std::cos(angle / 2), blend);
    // Approaching at 34 units a second, with level and blend at 1, gives 340 / 306, about 1.11
    // times the speed. The lower bound of the divisor limits the factor to 4.
    speed *= kSpeedOfSound / std::max(kSpeedOfSound - approach * dopplerLevel * blend, kSpeedOfSound / 4);
  }
  VoiceSettings settings;
  const bool isMono = sound.Channels() == 1;  // a recording in stereo has its own sides
  side = std::clamp(side, -1.0f, 1.0f);
  // For one channel the squares of both sides add up to the same at any pan: 1 and 1 in the
  // middle, 0 and 1.41 at the right. In stereo the pan only turns the far side down: 0.5 gives 0.5
  // and 1.
  settings.left = loudness * (isMono ? std::sqrt(1 - side) : std::min(1.0f, 1 - side));
  settings.right = loudness * (isMono ? std::sqrt(1 + side) : std::min(1.0f, 1 + side));
  settings.speed = speed;
  settings.followSeconds = group ? group->followSeconds : 0;
  settings.fade = fade;
  settings.priority = priority;
  // May register the group with the mixer, if this is its first use.
  settings.group = Audio::IndexOf(group);
  settings.loops = loops;
  settings.filters = filters;
  return settings;
}

}  // namespace engine
