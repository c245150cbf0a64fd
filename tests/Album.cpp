#include "Album.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "app/Strip.h"
#include "engine/App.h"
#include "engine/data/Files.h"
#include "engine/draw/Batch.h"
#include "engine/draw/Window.h"
#include "engine/world/Screen.h"

using namespace engine;

bool Album::IsWanted() { return std::getenv("ALBUM"); }

void Album::Open() {
  if (!IsWanted() || Window::IsOpen()) return;
  const Vec2 size = Screen::Size();
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  Window::Open("album", 540, 960);
  Screen::SetWindowSize(static_cast<int>(size.x), static_cast<int>(size.y));
}

// What a test sees keeps its size, and the frames before aren't drawn: it would be slow.
void Album::Add() {
  if (!IsWanted()) return;
  const Vec2 size = Screen::Size();
  Window::ReadSize();
  for (int i = 0; i < 2; i++) {  // the first one brings the new size
    App::Step(0.001);
    Window::Present();
  }
  int width, height;
  static std::vector<uint32_t> last;
  const std::vector<uint32_t> pixels = Batch::ReadPixels(width, height);
  if (std::exchange(last, pixels) != pixels) {
    static int number = 0;
    Strip strip;
    strip.Add();
    strip.Write(fmt::format("{}/{:04}-{}.png", std::getenv("ALBUM"), ++number,
                            testing::UnitTest::GetInstance()->current_test_info()->name()));
  }
  Screen::SetWindowSize(static_cast<int>(size.x), static_cast<int>(size.y));
}
