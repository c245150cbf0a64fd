#include "engine/device/AudioSource.h"

#include <cmath>

#include "engine/core/Time.h"

namespace engine {

COMPONENT(AudioSource);

double AudioSource::Played() const {
  return state == State::Playing ? played + (Time::RealNow() - since) * static_cast<double>(pitch) : played;
}

void AudioSource::Play() {
  if (state != State::Paused) played = 0;
  state = State::Playing;
  since = Time::RealNow();
}

void AudioSource::Pause() {
  if (!IsPlaying()) return;
  played = Played();
  state = State::Paused;
}

void AudioSource::Stop() {
  played = 0;
  state = State::Stopped;
}

bool AudioSource::IsPlaying() const {
  return state == State::Playing && clip && (loops || Played() < static_cast<double>(clip->seconds));
}

float AudioSource::PlaybackTime() const {
  if (!clip || clip->seconds <= 0 || (state == State::Playing && !IsPlaying())) return 0;
  return static_cast<float>(std::fmod(Played(), static_cast<double>(clip->seconds)));
}

void AudioSource::SetPitch(float value) {
  played = Played();
  since = Time::RealNow();
  pitch = value;
}

}  // namespace engine
