#include <SDL.h>

#include "TestGame.h"
#include "engine/App.h"

namespace engine {
namespace {

class AppTest : public TestGame {
 protected:
  AppTest() { SDL_InitSubSystem(SDL_INIT_EVENTS); }
  ~AppTest() override { SDL_QuitSubSystem(SDL_INIT_EVENTS); }
  static void Take(SDL_Event event) {
    SDL_PushEvent(&event);
    App::TakeEvents();
  }
  static void TakeWindowEvent(SDL_WindowEventID what) {
    SDL_Event event{.type = SDL_WINDOWEVENT};
    event.window.event = static_cast<Uint8>(what);
    Take(event);
  }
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
  Take({.type = SDL_QUIT});
  EXPECT_EQ(told, "pause quit ");
  TakeWindowEvent(SDL_WINDOWEVENT_RESTORED);  // the next test has a new window
}

}  // namespace
}  // namespace engine
