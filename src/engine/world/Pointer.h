#pragma once
#include <cstdint>
#include <vector>

#include "engine/core/Math.h"

namespace engine {

// Fingers on the screen, or the mouse as one. The same all through a frame. A press and a release that arrive together
// are told in two frames, so that no tap is lost.
class Pointer {
 public:
  struct Touch {
    int64_t finger;
    Vec2 start, position;     // where it came down and where it is, in the screen's pixels
    bool isPressed = false;   // in this frame
    bool isReleased = false;  // in this frame, its last
  };
  static const std::vector<Touch>& Touches();  // in the order in which they began

  // The first finger; without one all return false, and the position is the last one.
  static bool IsPressed();   // in this frame
  static bool IsHeld();      // pressed in this frame or before, and not released
  static bool IsReleased();  // in this frame
  static Vec2 Position();

  enum class Change { Press, Move, Release };
  struct Input {
    Change change;
    int64_t finger;
    Vec2 position;
  };
  static void Feed(const Input& input);  // by the window, by recordings and by tests
  static void ReleaseAll();              // the window lost the focus
  static void BeginFrame();
  static std::vector<Input> TakenThisFrame();  // what BeginFrame took, for recordings
};

}  // namespace engine
