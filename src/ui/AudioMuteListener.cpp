#include "ui/AudioMuteListener.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"
#include "engine/core/SceneObject.h"

COMPONENT(AudioMuteListener);

void AudioMuteListener::Awake() {
  if (!source) source = Get<engine::AudioSource>();
}

void AudioMuteListener::OnEnable() {
  if (!source) return;
  if (type == SwitchType::MUSIC) SettingsSaveData::OnToggleMusic->Add(this, &AudioMuteListener::OnToggle);
  if (type == SwitchType::SOUND) SettingsSaveData::OnToggleSound->Add(this, &AudioMuteListener::OnToggle);
  SetMute();
  source->Play();
}

void AudioMuteListener::OnDisable() {
  SettingsSaveData::OnToggleMusic->RemoveAll(this);
  SettingsSaveData::OnToggleSound->RemoveAll(this);
}

void AudioMuteListener::OnToggle(bool mute) { source->isMuted = mute; }

void AudioMuteListener::SetMute() {
  const auto& settings = Saved<SettingsSaveData>();
  if (type == SwitchType::MUSIC) OnToggle(settings.musicMuted);
  if (type == SwitchType::SOUND) OnToggle(settings.soundMuted);
}
