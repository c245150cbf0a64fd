#include "ui/CustomBackgroundScaler.h"

#include <algorithm>

#include "engine/core/SceneObject.h"
#include "engine/world/Screen.h"

COMPONENT(CustomBackgroundScaler);

namespace {

constexpr float kBroadest = 1.7f, kTallest = 2.1653333f;  // limits of a screen's height divided by its width

}  // namespace

void CustomBackgroundScaler::Awake() {
  Scale();
  Get<engine::Rect>()->onSizeChanged.Add(this, &CustomBackgroundScaler::Scale);
}

void CustomBackgroundScaler::Scale() {
  const engine::Vec2 screen = engine::Screen::Size();
  rt->Object().SetLocalScale(engine::Vec3(std::clamp(screen.y / screen.x, kBroadest, kTallest) / kTallest));
}
