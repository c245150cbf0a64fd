#include <SDL.h>

#include "TestGame.h"
#include "engine/App.h"

namespace engine {
namespace {

class AppTest : public TestGame {
 protected:
  AppTest() { SDL_InitSubSystem(SDL_INIT_EVENTS); }
  ~AppTest() override { SDL_QuitSubSystem(SDL_INIT_EVENTS); }
};

TEST_F(AppTest, TellsThatMemoryRunsLow) {
  int told = 0;
  App::OnLowMemory().At(0).Add({}, [&told] { told++; });
  SDL_Event event{};
  event.type = SDL_APP_LOWMEMORY;
  SDL_PushEvent(&event);
  App::TakeEvents();
  EXPECT_EQ(told, 1);
}

}  // namespace
}  // namespace engine
