#pragma once
#include "engine/content/Action.h"
#include "engine/core/Event.h"
#include "engine/core/Tween.h"
#include "engine/ui/Touch.h"

namespace engine {

// Shrinks under the finger and does something when clicked.
class Button final : public Component, public TouchHandler {
 public:
  static constexpr float kOffLight = 0.55f;  // how bright it and all on it are when it can't be used

  bool isInteractable = true;
  float pressedScale = 0.9f;
  BoundActions onClick;  // of its template: run first, and copies have them too
  Event<> clicked;       // of code

  bool IsUsable() const;  // itself and under the groups above

  void OnPress(const TouchEvent&) override;
  void OnRelease(const TouchEvent&) override;
  void OnClick(const TouchEvent&) override;
  void OnDisable() override;
  RECORD(Button, isInteractable, pressedScale, onClick)

 private:
  void ScaleTo(float part);
  Vec3 usualScale{1};
  bool isDown = false;
  Tween motion;
};

}  // namespace engine
