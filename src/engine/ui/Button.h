#pragma once
#include "engine/content/Action.h"
#include "engine/core/Event.h"
#include "engine/ui/Rect.h"
#include "engine/ui/Touch.h"

namespace engine {

// Lets a rectangle look held by a finger, or let go with 0: for whatever is pressed and is no Button.
void ShowPress(Rect* rect, float depth);

// Gives way under the finger and does something when clicked.
class Button : public Component, public TouchHandler {
 public:
  static constexpr float kOffLight = 0.75f;  // brightness of a button that can't be used, which is grey as well

  bool isInteractable = true;
  float pressedScale = 0.9f;
  BoundActions onClick;  // of its template: run first, and copies have them too
  Event<> clicked;       // for code; comes after onClick

  bool IsUsable() const;  // itself and under the groups above
  virtual void Click();   // does what a finger's click does
  void Cancel();          // a press that is under way won't click any more

  void OnPress(const TouchEvent&) override;
  void OnRelease(const TouchEvent&) override;
  void OnClick(const TouchEvent&) override;
  void OnDisable() override;
  RECORD(Button, isInteractable, pressedScale, onClick)

 protected:
  bool IsDown() const { return isDown; }

 private:
  void Sink(float depth);
  bool isDown = false, isClicking = false;
  int fingers = 0;
};

}  // namespace engine
