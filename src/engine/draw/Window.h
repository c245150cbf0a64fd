#pragma once
#include <string>

namespace engine {

// The window with its OpenGL ES context. With SDL_VIDEODRIVER=offscreen there is no display and drawing still is real.
// Without a window everything of the engine runs, and nothing is drawn.
class Window {
 public:
  static void Open(const std::string& title, int width, int height);  // throws when there is no way to draw
  static bool IsOpen();
  static int Number();  // number of the window: with a new one everything on the graphics card is lost
  static void Close();

  static void ReadSize();  // tells it to the screen; after each change
  static void Present();
};

}  // namespace engine
