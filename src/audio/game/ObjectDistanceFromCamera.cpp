#include "audio/game/ObjectDistanceFromCamera.h"

#include "audio/game/MainAudioListener.h"
#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/world/Camera.h"
#include "engine/world/Screen.h"

COMPONENT(ObjectDistanceFromCamera);

namespace {

bool IsVisible(const engine::Renderer& renderer) {
  const engine::Camera* const camera = engine::Camera::Main();
  if (!camera || !renderer.IsActiveAndEnabled()) return false;
  const engine::Vec3 place = camera->WorldToScreen(engine::Shown(renderer.Object().Position()));
  const engine::Vec2 screen = engine::Screen::Size();
  return place.z > 0 && place.x >= 0 && place.y >= 0 && place.x <= screen.x && place.y <= screen.y;
}

}  // namespace

void ObjectDistanceFromCamera::Start() {
  m_objectRenderer = Object().GetInChildren<engine::Renderer>();
  m_listener = MainAudioListener::AudioListener();
}

void ObjectDistanceFromCamera::Update() {
  if (!m_listener) {
    m_listener = MainAudioListener::AudioListener();
  } else if (!m_objectRenderer) {
    engine::Log::Error("Renderer component not found!");
    SetEnabled(false);  // without a renderer there is nothing to measure
  } else if (!IsVisible(*m_objectRenderer)) {
    distance = glm::distance(Object().Position(), m_listener->Object().Position());
  }
}
