#pragma once
#include "engine/audio/AudioSource.h"
#include "ui/CustomUISwitch.h"

// Plays its sound source while it is shown, silently when the player has switched sounds, or music, off.
class AudioMuteListener final : public engine::Component {
 public:
  engine::Ref<engine::AudioSource> source;  // none: on the same object
  SwitchType type = SwitchType::SOUND;

  void OnToggle(bool mute);
  void SetMute();
  void Awake() override;
  void OnEnable() override;
  void OnDisable() override;
  RECORD(AudioMuteListener, (source, Optional()), type)
};
