#pragma once
#include "engine/core/Math.h"

namespace engine {

// The game's screen: always 1080 pixels wide and as high as its shape demands, y up, whatever the window's real size.
// Pointer, screen size and projected points share this space. On a wide window it is a portrait area in the middle.
class Screen {
 public:
  struct Area {
    int x = 0, y = 0, width = 0, height = 0;  // in the window's own pixels, y up
  };

  static constexpr float kWidth = 1080;
  static Vec2 Size();
  static Area InWindow();                            // the part of the window that is drawn to
  static Vec2 FromWindow(float x, float y);          // y down, as the window counts; may lie outside the screen
  static void SetWindowSize(int width, int height);  // sizes of 0 are ignored: a minimised window

  // What no cut-out or round corner covers, in the game's pixels: all of it, unless the device says otherwise.
  struct Part {
    Vec2 low{0}, size{0};
    bool operator==(const Part&) const = default;
  };
  static Part SafeArea();
  static void SetSafeArea(const Part& value);
};

}  // namespace engine
