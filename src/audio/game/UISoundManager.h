#pragma once
#include <memory>

#include "engine/audio/AudioSource.h"
#include "engine/core/Component.h"

// Plays clips that have no event, on a source of its own, for screens that bring them along.
class UISoundManager final : public engine::Component {
 public:
  using Clip = std::shared_ptr<const engine::AudioClip>;
  static UISoundManager* instance();  // the one created last

  engine::Ref<engine::AudioSource> sound;
  Clip successClip;  // of a purchase or reward of energy

  void PlaySound(const Clip& clip);      // mixes the clip with what plays already
  void PlaySoundOver(const Clip& clip);  // stops what plays already
  void PlaySuccessSound() { PlaySound(successClip); }
  static void PlayButtonSound();

  void Awake() override;
  RECORD(UISoundManager, sound, successClip)
};
