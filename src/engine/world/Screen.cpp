/*
 * Fits an area of limited shape into the middle of the window and converts window places into its
 * units. Size and FromWindow both start from InWindow, so they follow the last valid window size.
 */
#include "engine/world/Screen.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/core/Static.h"

namespace engine {
namespace {

constexpr float kWidest = 3.0f / 4, kNarrowest = 9.0f / 20;

struct Window {
  int width = 1080, height = 1920;
};
Static<Window> window;
Static<std::optional<Screen::Part>> safeArea;

}  // namespace

Screen::Area Screen::InWindow() {
  const float width = static_cast<float>(window->width), height = static_cast<float>(window->height);
  // A window of 1920 by 1080 is held to 3:4 and gets an area 810 wide, 555 from the left.
  const float shape = std::clamp(width / height, kNarrowest, kWidest);
  Area area;
  area.width = std::min(window->width, static_cast<int>(std::lround(height * shape)));
  area.height = std::min(window->height, static_cast<int>(std::lround(width / shape)));
  area.x = (window->width - area.width) / 2;
  area.y = (window->height - area.height) / 2;
  return area;
}

Vec2 Screen::Size() {
  const Area area = InWindow();
  return {kWidth, std::round(kWidth * static_cast<float>(area.height) / static_cast<float>(area.width))};
}

Vec2 Screen::FromWindow(float x, float y) {
  const Area area = InWindow();
  const float scale = kWidth / static_cast<float>(area.width);
  // Flips y: the lower edge of the area becomes 0.
  return {(x - static_cast<float>(area.x)) * scale, (static_cast<float>(window->height - area.y) - y) * scale};
}

void Screen::SetWindowSize(int width, int height) {
  // Sizes of zero are ignored, because the shape divides by them.
  if (width > 0 && height > 0) *window = {width, height};
}

// Until one is set, the whole area counts.
Screen::Part Screen::SafeArea() { return safeArea->value_or(Part{Vec2(0), Size()}); }
void Screen::SetSafeArea(const Part& value) { safeArea = value; }

}  // namespace engine
