#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Rect.h"
#include "engine/ui/Scroller.h"
#include "engine/ui/Touch.h"

namespace engine {

// Moves its content under a finger. The content hangs at the view's upper left corner.
class ScrollView final : public Component, public DragHandler {
 public:
  using Needs = Rect;
  Ref<Rect> content;
  bool horizontal = false, vertical = true;  // only for dragging: code may move it anyway

  // 0 left to 1 right, 0 bottom to 1 top. Content no larger than the view stays put.
  Vec2 NormalizedPosition() const;
  void SetNormalizedPosition(Vec2 value);
  Vec2 GetScrollToCenter(const Rect& target) const;  // where that one is in the middle, as far as the content goes

  void Start() override;
  void LateUpdate() override;
  void OnDisable() override;
  bool TakesDrag(Vec2 way) const override;
  bool IsCaughtByPress() const override { return scrollers[0].Flies() || scrollers[1].Flies(); }
  void OnDragBegin(const TouchEvent&) override;
  void OnDrag(const TouchEvent&, Vec2 step) override;
  void OnDragEnd(const TouchEvent&) override;
  RECORD(ScrollView, content, horizontal, vertical)

 private:
  Vec2 Room() const;  // how far the content can move
  Vec2 Offset() const;
  void SetOffset(Vec2 value);
  void StayInside();
  Scroller scrollers[2];
};

// A value that follows the finger.
class Slider final : public Component, public TouchHandler, public DragHandler {
 public:
  using Needs = Rect;
  Ref<Rect> handle;
  bool isInteractable = true;
  float low = 0, high = 1;
  Event<float> onChanged;

  float Value() const { return value; }
  void SetValue(float newValue);

  void Start() override;
  bool TakesDrag(Vec2) const override { return true; }
  void OnPress(const TouchEvent& event) override { Follow(event); }
  void OnDrag(const TouchEvent& event, Vec2) override { Follow(event); }
  RECORD(Slider, (handle, Optional()), isInteractable, low, high, value)

 private:
  void Follow(const TouchEvent& event);
  void PlaceHandle();
  float value = 0;
};

}  // namespace engine
