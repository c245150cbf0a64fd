#include <SDL.h>

#include <utility>

#include "engine/App.h"
#include "engine/audio/Audio.h"
#include "engine/debug/Overlay.h"
#include "engine/device/Device.h"
#include "engine/draw/Window.h"
#include "engine/ui/InputField.h"
#include "engine/world/Pointer.h"
#include "engine/world/Screen.h"

// Tells window events to those who need them.
namespace engine {
namespace {

constexpr int64_t kMouse = -2;

bool isMinimised = false;  // the process's one window

// Events count in window units, which a dense display makes larger than pixels.
Vec2 OnScreen(float x, float y) {
  int width, height, pixelWidth, pixelHeight;
  SDL_GetWindowSize(SDL_GL_GetCurrentWindow(), &width, &height);
  SDL_GL_GetDrawableSize(SDL_GL_GetCurrentWindow(), &pixelWidth, &pixelHeight);
  return Screen::FromWindow(x * static_cast<float>(pixelWidth) / static_cast<float>(width),
                            y * static_cast<float>(pixelHeight) / static_cast<float>(height));
}

void TakeMouse(Pointer::Change change, int x, int y) {
  Pointer::Feed({change, kMouse, OnScreen(static_cast<float>(x), static_cast<float>(y))});
}

void TakeFinger(Pointer::Change change, const SDL_TouchFingerEvent& finger) {
  int width, height;
  SDL_GetWindowSize(SDL_GL_GetCurrentWindow(), &width, &height);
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
    case SDLK_AC_BACK:
      App::OnBack().RaiseSafely("the way back");
      return PressKey(Key::Escape);
    default:
      break;
  }
}

void TakeWindowEvent(const SDL_WindowEvent& event) {
  switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
      Window::ReadSize();
      break;
    case SDL_WINDOWEVENT_MINIMIZED:
      if (!std::exchange(isMinimised, true)) App::OnPause().Raise("pause", true);
      break;
    case SDL_WINDOWEVENT_RESTORED:
      if (std::exchange(isMinimised, false)) App::OnPause().Raise("resume", false);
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

// Whoever opens a link wants to see the game.
void TakeLink() {
  if (App::OnLink().IsEmpty()) return;  // the link waits until somebody listens
  const std::string link = Device::TakePassedLink();
  if (link.empty()) return;
  if (SDL_Window* window = SDL_GL_GetCurrentWindow()) {
    SDL_RestoreWindow(window);
    SDL_RaiseWindow(window);
  }
  App::OnLink().RaiseSafely("a link", link);
}

}  // namespace

bool App::IsMinimised() { return isMinimised; }

void App::TakeEvents() {
  TakeLink();
  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    switch (event.type) {
      case SDL_QUIT:
        App::Quit();
        break;
      case SDL_APP_LOWMEMORY:
        App::OnLowMemory().Raise("low memory");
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
      case SDL_AUDIODEVICEADDED:
      case SDL_AUDIODEVICEREMOVED:
        if (!event.adevice.iscapture) Audio::RenewDevice();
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

}  // namespace engine
