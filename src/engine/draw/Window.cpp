#include "engine/draw/Window.h"

#include <SDL.h>
#include <epoxy/gl.h>

#include <string_view>
#include <utility>

#include "engine/App.h"
#include "engine/core/Error.h"
#include "engine/debug/Overlay.h"
#include "engine/ui/InputField.h"
#include "engine/world/Pointer.h"
#include "engine/world/Screen.h"

namespace engine {
namespace {

struct State {
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  bool isMinimised = false;
};
State state;  // the one window of the process, whatever tests reset

constexpr int64_t kMouse = -2;

[[noreturn]] void Fail(const char* what) { throw Error(std::string(what) + ": " + SDL_GetError()); }

void ReadSize() {
  int width, height;
  SDL_GL_GetDrawableSize(state.window, &width, &height);
  Screen::SetWindowSize(width, height);
}

// Events count in window units, which a dense display makes larger than pixels.
Vec2 OnScreen(float x, float y) {
  int width, height, pixelWidth, pixelHeight;
  SDL_GetWindowSize(state.window, &width, &height);
  SDL_GL_GetDrawableSize(state.window, &pixelWidth, &pixelHeight);
  return Screen::FromWindow(x * static_cast<float>(pixelWidth) / static_cast<float>(width),
                            y * static_cast<float>(pixelHeight) / static_cast<float>(height));
}

void TakeMouse(Pointer::Change change, int x, int y) {
  Pointer::Feed({change, kMouse, OnScreen(static_cast<float>(x), static_cast<float>(y))});
}

void TakeFinger(Pointer::Change change, const SDL_TouchFingerEvent& finger) {
  int width, height;
  SDL_GetWindowSize(state.window, &width, &height);
  Pointer::Feed(
      {change, finger.fingerId, OnScreen(finger.x * static_cast<float>(width), finger.y * static_cast<float>(height))});
}

void PressKey(InputField::Key key) {
  InputField::Press(key);
  Overlay::Press(key);
}

void TakeKey(SDL_Keycode key) {
  using Key = InputField::Key;
  switch (key) {
    case SDLK_LEFT:
      return PressKey(Key::Left);
    case SDLK_RIGHT:
      return PressKey(Key::Right);
    case SDLK_HOME:
      return PressKey(Key::Home);
    case SDLK_END:
      return PressKey(Key::End);
    case SDLK_BACKSPACE:
      return PressKey(Key::Backspace);
    case SDLK_DELETE:
      return PressKey(Key::Delete);
    case SDLK_RETURN:
    case SDLK_KP_ENTER:
      return PressKey(Key::Enter);
    case SDLK_ESCAPE:
      return PressKey(Key::Escape);
    default:
      break;
  }
}

void TakeWindowEvent(const SDL_WindowEvent& event) {
  switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
      ReadSize();
      break;
    case SDL_WINDOWEVENT_MINIMIZED:
      if (!std::exchange(state.isMinimised, true)) App::OnPause().Raise("pause", true);
      break;
    case SDL_WINDOWEVENT_RESTORED:
      if (std::exchange(state.isMinimised, false)) App::OnPause().Raise("resume", false);
      break;
    case SDL_WINDOWEVENT_FOCUS_GAINED:
      App::OnFocus().Raise("focus", true);
      break;
    case SDL_WINDOWEVENT_FOCUS_LOST:
      Pointer::ReleaseAll();
      App::OnFocus().Raise("focus", false);
      break;
    default:
      break;
  }
}

}  // namespace

void Window::Open(const std::string& title, int width, int height) {
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_VIDEO_HIGHDPI_DISABLED, "0");
  if (SDL_Init(SDL_INIT_VIDEO) != 0) Fail("no display can be used");
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  state.window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                                  SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  if (!state.window) Fail("no window can be opened");
  state.context = SDL_GL_CreateContext(state.window);
  if (!state.context) Fail("OpenGL ES 3 is missing");
  SDL_GL_SetSwapInterval(1);
  ReadSize();
}

bool Window::IsOpen() { return state.context; }

void Window::Close() {
  if (state.context) SDL_GL_DeleteContext(state.context);
  if (state.window) SDL_DestroyWindow(state.window);
  state = {};
  SDL_Quit();
}

void Window::TakeEvents() {
  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    switch (event.type) {
      case SDL_QUIT:
        App::Quit();
        break;
      case SDL_WINDOWEVENT:
        TakeWindowEvent(event.window);
        break;
      case SDL_MOUSEBUTTONDOWN:
        if (event.button.button == SDL_BUTTON_LEFT) TakeMouse(Pointer::Change::Press, event.button.x, event.button.y);
        break;
      case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT) TakeMouse(Pointer::Change::Release, event.button.x, event.button.y);
        break;
      case SDL_MOUSEMOTION:
        TakeMouse(Pointer::Change::Move, event.motion.x, event.motion.y);
        break;
      case SDL_TEXTINPUT:
        InputField::Type(event.text.text);
        Overlay::Type(event.text.text);
        break;
      case SDL_KEYDOWN:
        TakeKey(event.key.keysym.sym);
        break;
      case SDL_FINGERDOWN:
        TakeFinger(Pointer::Change::Press, event.tfinger);
        break;
      case SDL_FINGERUP:
        TakeFinger(Pointer::Change::Release, event.tfinger);
        break;
      case SDL_FINGERMOTION:
        TakeFinger(Pointer::Change::Move, event.tfinger);
        break;
      default:
        break;
    }
  }
}

bool Window::IsMinimised() { return state.isMinimised; }
void Window::Present() {
  SDL_GL_SwapWindow(state.window);
  // Without a display nothing waits for the drawing, and unfinished frames would fill the memory.
  if (SDL_GetCurrentVideoDriver() == std::string_view("offscreen")) glFinish();
}

}  // namespace engine
