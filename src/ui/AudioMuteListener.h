#pragma once
#include "engine/audio/AudioSource.h"
#include "ui/CustomUISwitch.h"

// Plays a sound source while it is shown. The player's switch for sounds, or music, silences it.
class AudioMuteListener final : public engine::Component {
 public:
  engine::Ref<engine::AudioSource> source;  // when empty: the one on the same object
  SwitchType type = SwitchType::SOUND;

  void OnToggle(bool mute);
  void SetMute();
  void Awake() override;
  void OnEnable() override;
  void OnDisable() override;
  RECORD(AudioMuteListener, (source, Optional()), type)
};
