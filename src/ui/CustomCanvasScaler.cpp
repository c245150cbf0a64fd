#include "ui/CustomCanvasScaler.h"

#include <algorithm>

#include "engine/core/SceneObject.h"
#include "engine/world/Screen.h"

COMPONENT(CustomCanvasScaler);

void CustomCanvasScaler::UpdateCanvasScaler() {
  const engine::Vec2 size = engine::Screen::Size();
  Get<engine::Canvas>()->match = std::clamp((1.8f - size.y / size.x) * 10, 0.0f, 1.0f);
}
