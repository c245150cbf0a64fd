#include "engine/ui/Button.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Group.h"

namespace engine {

COMPONENT(Button);

bool Button::IsUsable() const { return isInteractable && Group::IsInteractable(Object()); }

void ShowPress(Rect* rect, float depth) {
  const Tween tween = Tweens::To(
      rect, [rect] { return rect->pressed; }, [rect](float v) { rect->pressed = v; }, depth, depth > 0 ? 0.1f : 0.25f);
  (depth > 0 ? tween : tween.Eased(Ease::OutBack, 3)).Unscaled().WithId(&rect->pressed);
}

void Button::Sink(float depth) {
  if (Rect* rect = Get<Rect>()) ShowPress(rect, depth);
}

void Button::OnPress(const TouchEvent&) {
  fingers++;
  if (!IsUsable()) return;
  isDown = true;
  Sink(1 - pressedScale);
}

// With two fingers on it only the first that lifts clicks. One that has dragged takes no other's click away.
void Button::OnRelease(const TouchEvent& event) {
  fingers = std::max(fingers - 1, 0);
  isClicking = isDown && event.isOver && !event.wasDrag;
  if (!isDown || (!isClicking && fingers > 0)) return;
  isDown = false;
  Sink(0);
}

void Button::OnClick(const TouchEvent&) {
  if (std::exchange(isClicking, false) && IsUsable()) Click();
}

void Button::Click() {
  onClick.Run();
  clicked.RaiseSafely("button");
}

void Button::Cancel() {
  isClicking = false;
  if (std::exchange(isDown, false)) Sink(0);
}

void Button::OnDisable() {
  if (Rect* rect = Get<Rect>()) {
    Tweens::Kill(&rect->pressed);
    rect->pressed = 0;
  }
  isDown = isClicking = false;
  fingers = 0;
}

}  // namespace engine
