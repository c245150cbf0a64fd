#pragma once
#include <cstdint>

#include "engine/core/Math.h"

namespace engine {

// Pixels that a finger may slip and still tap.
constexpr float kTapSlip = 20;

struct TouchEvent {
  Vec2 position, start;  // on the screen
  bool wasDrag = false;  // a scroll view or slider took it over
  bool isOver = false;   // still over the target's area at the press
  int64_t finger = 0;
};

// Components with this interface hear of touches on their object and on what lies below it: the nearest one upwards
// from what was hit. The release goes to whatever took the press.
class TouchHandler {
 public:
  virtual void OnPress(const TouchEvent&) {}
  virtual void OnRelease(const TouchEvent&) {}
  virtual void OnClick(const TouchEvent&) {}  // released over the target, without a drag

 protected:
  ~TouchHandler() = default;
};

// One finger at a time drags it; others wait until that one has lifted.
class DragHandler {
 public:
  virtual bool TakesDrag(Vec2 way) const = 0;             // the way that the finger has gone so far
  virtual bool IsCaughtByPress() const { return false; }  // true while it flies: then any press begins a drag
  virtual void OnDragBegin(const TouchEvent&) {}
  virtual void OnDrag(const TouchEvent&, Vec2 step) = 0;
  virtual void OnDragEnd(const TouchEvent&) {}

 protected:
  ~DragHandler() = default;
};

// Gives this frame's touches to the interface, each finger on its own. Called once a frame, before the updates.
void DispatchTouches();
bool IsTouchTaken(int64_t finger);  // something of the interface caught its press

}  // namespace engine
