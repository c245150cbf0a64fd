#include "engine/draw/Window.h"

#include <SDL.h>
#include <epoxy/gl.h>

#include <csignal>
#include <string_view>

#include "engine/core/Error.h"
#include "engine/world/Screen.h"

namespace engine {
namespace {

struct State {
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
};
State state;  // the one window of the process, whatever tests reset
int opened = 0;

[[noreturn]] void Fail(const char* what) { throw Error(std::string(what) + ": " + SDL_GetError()); }

}  // namespace

void Window::Open(const std::string& title, int width, int height) {
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_VIDEO_HIGHDPI_DISABLED, "0");
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");  // until Device::KeepAwake
  if (SDL_Init(SDL_INIT_VIDEO) != 0) Fail("no display can be used");
  // The library takes the usual signals for a closed window; a closed terminal should be no worse.
  if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  state.window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                                  SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  if (!state.window) Fail("no window can be opened");
  state.context = SDL_GL_CreateContext(state.window);
  if (!state.context) Fail("OpenGL ES 3 is missing");
  opened++;
  SDL_GL_SetSwapInterval(1);
  ReadSize();
}

void Window::ReadSize() {
  int width, height;
  SDL_GL_GetDrawableSize(state.window, &width, &height);
  Screen::SetWindowSize(width, height);
}

bool Window::IsOpen() { return state.context; }
int Window::Number() { return opened; }

void Window::Close() {
  if (state.context) SDL_GL_DeleteContext(state.context);
  if (state.window) SDL_DestroyWindow(state.window);
  state = {};
  SDL_Quit();
}

void Window::Present() {
  SDL_GL_SwapWindow(state.window);
  // Without a display nothing waits for the drawing, and unfinished frames would fill the memory.
  if (SDL_GetCurrentVideoDriver() == std::string_view("offscreen")) glFinish();
}

}  // namespace engine
