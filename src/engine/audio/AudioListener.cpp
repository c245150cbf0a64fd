/*
 * Enters each listener in Audio's list while enabled; disabling takes it out.
 */
#include "engine/audio/AudioListener.h"

#include "engine/audio/Audio.h"

namespace engine {

COMPONENT(AudioListener);

void AudioListener::OnEnable() { Audio::Add(this); }
void AudioListener::OnDisable() { Audio::Remove(this); }

}  // namespace engine
