/*
 * Drives the app through SDL's event queue and checks what reaches the game: callbacks, pointer,
 * text field, preferences and screen size. A helper builds an SDL event, pushes it and lets App
 * take it at once; the mouse and finger helpers also step a frame, so that the pointer can be
 * looked at right after. App is reached through static calls and the pixel density is a global, so
 * tests that minimise the window or change the density undo it at their end.
 */
#include <SDL.h>
#include <dlfcn.h>

#include "DrawnGame.h"
#include "engine/App.h"
#include "engine/content/Template.h"
#include "engine/data/Files.h"
#include "engine/data/Preferences.h"
#include "engine/device/Device.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/InputField.h"
#include "engine/world/Pointer.h"
#include "engine/world/Screen.h"

// Read at every call of the function below, so a test that changes it must set it back to 1.
static int pixelsPerUnit = 1;

// A dense display has more pixels than the window has units.
extern "C" void SDL_GL_GetDrawableSize(SDL_Window* window, int* width, int* height) {
  // RTLD_NEXT finds SDL's own function behind this one of the same name, where a plain call would
  // call itself without end. Being static, the address is looked up once.
  static const auto usual =
      reinterpret_cast<decltype(&SDL_GL_GetDrawableSize)>(dlsym(RTLD_NEXT, "SDL_GL_GetDrawableSize"));
  usual(window, width, height);
  *width *= pixelsPerUnit;
  *height *= pixelsPerUnit;
}

namespace engine {
namespace {

void Take(SDL_Event event) {
  // SDL copies the event into its queue, so the address of a parameter will do.
  SDL_PushEvent(&event);
  App::TakeEvents();
}
void TakeWindowEvent(SDL_WindowEventID what) {
  SDL_Event event{.type = SDL_WINDOWEVENT};
  event.window.event = static_cast<Uint8>(what);
  Take(event);
}

class AppTest : public TestGame {
 protected:
  // Pushing events needs SDL's event subsystem. SDL counts the starts, so the quit in the
  // destructor takes back just this one.
  AppTest() { SDL_InitSubSystem(SDL_INIT_EVENTS); }
  ~AppTest() override { SDL_QuitSubSystem(SDL_INIT_EVENTS); }
};

TEST_F(AppTest, TellsThatMemoryRunsLow) {
  int told = 0;
  App::OnLowMemory().At(0).Add({}, [&told] { told++; });
  Take({.type = SDL_APP_LOWMEMORY});
  EXPECT_EQ(told, 1);
}

TEST_F(AppTest, WhoClosesAMinimisedWindowIsNotSaidToLeaveTwice) {
  std::string told;
  App::OnPause().At(0).Add({}, [&told](bool isPaused) { told += isPaused ? "pause " : "resume "; });
  App::OnQuit().At(0).Add({}, [&told] { told += "quit "; });
  TakeWindowEvent(SDL_WINDOWEVENT_MINIMIZED);
  // The pause was already told on minimising, so quitting must add no second one, and the repeated
  // quit must stay silent.
  Take({.type = SDL_QUIT});
  Take({.type = SDL_QUIT});  // an impatient player
  EXPECT_EQ(told, "pause quit ");
  EXPECT_TRUE(App::IsQuitting());
  TakeWindowEvent(SDL_WINDOWEVENT_RESTORED);  // the next test has a new window
}

TEST_F(AppTest, PreferencesAreStoredWhileItRuns) {
  Preferences::SetInt("volume", 3);
  // Nothing here asks for saving: letting the game run must be enough for the file to appear.
  StepSeconds(4);
  EXPECT_TRUE(Files::Exists(Files::PersistentFolder() + "/preferences.json"));
}

TEST_F(AppTest, ALinkWaitsForWhomItConcerns) {
  Device::PassLink("https://example.org/gift");
  App::TakeEvents();  // the game still starts
  std::string told;
  App::OnLink().Add({}, [&told](const std::string& link) { told += link; });
  // The link came before anyone listened, so it must have been kept. Taking events twice shows
  // that it is handed over once, as a second time would double the text.
  for (int i = 0; i < 2; i++) App::TakeEvents();
  EXPECT_EQ(told, "https://example.org/gift");
}

class WindowTest : public DrawnGame {
 protected:
  static void TakeMouse(Uint32 type, Vec2 part, Uint8 button = SDL_BUTTON_LEFT) {  // from the upper left corner
    // Mouse events count window units downwards, while the pointer counts upwards in a space of
    // 1080 by 1920. So the part {0.5, 0.25} is expected at {540, 1440}, since 0.75 * 1920 = 1440.
    const int x = static_cast<int>(part.x * kWidth), y = static_cast<int>(part.y * kHeight);
    SDL_Event event{.type = type};
    if (type == SDL_MOUSEMOTION) {
      event.motion.x = x, event.motion.y = y;
    } else {
      event.button.x = x, event.button.y = y, event.button.button = button;
    }
    Take(event);
    Step();
  }
  // SDL gives a finger's place as parts of the window from 0 to 1, so nothing is multiplied by the
  // window's size here.
  static void TakeFinger(Uint32 type, Vec2 part, SDL_FingerID finger = 7) {
    SDL_Event event{.type = type};
    event.tfinger.fingerId = finger;
    event.tfinger.x = part.x, event.tfinger.y = part.y;
    Take(event);
    Step();
  }
  static void TakeKey(SDL_Keycode key) {
    SDL_Event event{.type = SDL_KEYDOWN};
    event.key.keysym.sym = key;
    Take(event);
  }
  static void Type(const char* text) {
    SDL_Event event{.type = SDL_TEXTINPUT};
    // The event holds a fixed array: longer text is cut to fit and still ends with a null.
    SDL_strlcpy(event.text.text, text, sizeof event.text.text);
    Take(event);
  }
  static void ExpectPointer(Vec2 place, const char* state) {
    EXPECT_EQ(Pointer::Position(), place) << state;
    EXPECT_EQ(Pointer::IsPressed(), state == std::string_view("pressed"));
    EXPECT_EQ(Pointer::IsReleased(), state == std::string_view("released"));
    // A press counts as held too, a release does not, and plain "held" means neither pressed nor
    // released in this frame.
    EXPECT_EQ(Pointer::IsHeld(), Pointer::IsPressed() || state == std::string_view("held"));
  }
};

TEST_F(WindowTest, FingersAndMouseTouchWhereTheyAre) {
  TakeMouse(SDL_MOUSEBUTTONDOWN, {0.5f, 0.25f}, SDL_BUTTON_RIGHT);
  EXPECT_FALSE(Pointer::IsHeld());
  TakeMouse(SDL_MOUSEBUTTONDOWN, {0.5f, 0.25f});
  ExpectPointer({540, 1440}, "pressed");
  TakeMouse(SDL_MOUSEMOTION, {0.1f, 0.25f});
  ExpectPointer({108, 1440}, "held");
  // Letting go of the other button neither ends the touch nor moves the pointer, though the event
  // lies elsewhere.
  TakeMouse(SDL_MOUSEBUTTONUP, {0.1f, 0.75f}, SDL_BUTTON_RIGHT);
  ExpectPointer({108, 1440}, "held");
  TakeMouse(SDL_MOUSEBUTTONUP, {0.1f, 0.75f});
  ExpectPointer({108, 480}, "released");
  TakeFinger(SDL_FINGERDOWN, {0.5f, 0.25f});
  ExpectPointer({540, 1440}, "pressed");
  TakeFinger(SDL_FINGERMOTION, {0.25f, 0});
  ExpectPointer({270, 1920}, "held");
  TakeFinger(SDL_FINGERUP, {0.25f, 0.5f});
  ExpectPointer({270, 960}, "released");

  TakeFinger(SDL_FINGERDOWN, {0.5f, 0.5f});
  for (const Uint32 tap : {SDL_FINGERDOWN, SDL_FINGERUP}) {
    // Were the second finger followed, the pointer would jump to {972, 1728}.
    TakeFinger(tap, {0.9f, 0.1f}, 8);
    ExpectPointer({540, 960}, "held");  // the first finger steers on
  }
  TakeWindowEvent(SDL_WINDOWEVENT_FOCUS_LOST);
  EXPECT_FALSE(App::HasFocus());
  // No finger was lifted: the lost focus itself ends the touch at its last place, and this frame
  // shows the release.
  Step();
  ExpectPointer({540, 960}, "released");
  TakeWindowEvent(SDL_WINDOWEVENT_FOCUS_GAINED);
  EXPECT_TRUE(App::HasFocus());
}

TEST_F(WindowTest, OnADenseDisplayTheyTouchTheSamePlaces) {
  pixelsPerUnit = 2;
  // Makes the app notice the doubled drawable size. Mouse events still count window units, so the
  // same parts must lead to the same places as before.
  TakeWindowEvent(SDL_WINDOWEVENT_SIZE_CHANGED);
  EXPECT_EQ(Screen::InWindow().width, 2 * kWidth);
  TakeMouse(SDL_MOUSEBUTTONDOWN, {0.5f, 0.25f});
  ExpectPointer({540, 1440}, "pressed");
  TakeMouse(SDL_MOUSEBUTTONUP, {0.1f, 0.75f});
  ExpectPointer({108, 480}, "released");
  TakeFinger(SDL_FINGERDOWN, {0.25f, 0.5f});
  ExpectPointer({270, 960}, "pressed");
  TakeFinger(SDL_FINGERUP, {0.25f, 0.5f});
  pixelsPerUnit = 1;
  TakeWindowEvent(SDL_WINDOWEVENT_SIZE_CHANGED);
}

TEST_F(WindowTest, KeysWriteAndLeadBack) {
  SceneObject* const canvas = SceneObject::Make("canvas");
  canvas->Add<Rect>();
  canvas->Add<Canvas>();
  auto* const field = Assets::Load<Template>("kit/input")->Make<InputField>(canvas);
  Step();
  Tap({540, 960});
  Type("abcd");
  // Left puts the caret before d, backspace takes c, home and delete take a, and end goes behind
  // the remaining "bd".
  for (const SDL_Keycode key : {SDLK_LEFT, SDLK_BACKSPACE, SDLK_HOME, SDLK_DELETE, SDLK_END}) TakeKey(key);
  Type("é");
  EXPECT_EQ(field->Value(), "bdé");
  TakeKey(SDLK_HOME);
  TakeKey(SDLK_RIGHT);
  Type("-");
  EXPECT_EQ(field->Value(), "b-dé");
  int back = 0;
  App::OnBack().Add({}, [&back] { back++; });
  // Escape and the back key each lead back; the letter does not, hence 2.
  for (const SDL_Keycode key : {SDLK_ESCAPE, SDLK_AC_BACK, SDLK_a}) TakeKey(key);
  EXPECT_EQ(back, 2);
}

TEST_F(WindowTest, TellsOnceThatItIsGoneAndWhatSizeItHas) {
  std::string told;
  App::OnPause().At(0).Add({}, [&told](bool isPaused) { told += isPaused ? "pause " : "resume "; });
  using enum SDL_WindowEventID;
  // Restoring a window that was not minimised tells nothing, nor does minimising it again.
  for (const auto what : {SDL_WINDOWEVENT_RESTORED, SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_MINIMIZED}) {
    TakeWindowEvent(what);
  }
  EXPECT_TRUE(App::IsMinimised());
  TakeWindowEvent(SDL_WINDOWEVENT_RESTORED);
  EXPECT_EQ(told, "pause resume ");
  // The width stays 1080 units and the height follows the window's shape: 1080 * 540 / 270 = 2160.
  SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), 270, 540);
  TakeWindowEvent(SDL_WINDOWEVENT_SIZE_CHANGED);
  EXPECT_EQ(Screen::Size(), Vec2(1080, 2160));
}

}  // namespace
}  // namespace engine
