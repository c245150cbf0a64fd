#pragma once
#include "engine/audio/AudioListener.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/world/Renderer.h"

// How far something outside the screen is from the player's ears.
class ObjectDistanceFromCamera final : public engine::Component {
 public:
  engine::Ref<engine::Renderer> m_objectRenderer;  // the first renderer below this object
  engine::Ref<engine::AudioListener> m_listener;
  float minListenerDistance = 27, maxListenerDistance = 40;
  float distance = 0;  // as measured when it was last out of sight

  void Start() override;
  void Update() override;
  RECORD(ObjectDistanceFromCamera, minListenerDistance, maxListenerDistance)
};
