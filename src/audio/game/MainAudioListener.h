#pragma once
#include "engine/core/Component.h"

namespace engine {
class AudioListener;
}

// Where the player hears from: it goes with the hero and outlives the scenes.
class MainAudioListener final : public engine::Component {
 public:
  static MainAudioListener* Instance();  // made when there is none
  static engine::AudioListener* AudioListener();

  void Awake() override;
  void Start() override;
  void Update() override;
};
