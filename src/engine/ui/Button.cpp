#include "engine/ui/Button.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Group.h"

namespace engine {

COMPONENT(Button);

bool Button::IsUsable() const { return isInteractable && Group::IsInteractable(Object()); }

void Button::ScaleTo(float part) {
  motion.Kill();
  motion = Tweens::Scale(&Object(), usualScale * part, 0.2f).Unscaled();
}

void Button::OnPress(const TouchEvent&) {
  if (!IsUsable()) return;
  if (!isDown && !motion.IsPlaying()) usualScale = Object().LocalScale();
  isDown = true;
  ScaleTo(pressedScale);
}

void Button::OnRelease(const TouchEvent&) {
  if (std::exchange(isDown, false)) ScaleTo(1);
}

void Button::OnClick(const TouchEvent&) {
  if (!IsUsable()) return;
  onClick.Run();
  clicked();
}

void Button::OnDisable() {
  if (isDown || motion.IsPlaying()) {
    motion.Kill();
    Object().SetLocalScale(usualScale);
  }
  isDown = false;
}

}  // namespace engine
