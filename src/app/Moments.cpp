#include "app/Moments.h"

#include <algorithm>
#include <cmath>
#include <glm/glm.hpp>

#include "app/Strip.h"
#include "engine/App.h"
#include "engine/draw/Window.h"
#include "engine/world/Pointer.h"
#include "engine/world/Screen.h"

using namespace engine;

namespace {

constexpr int kFrameRate = 60;
constexpr int kTapFrames = 6;  // long enough to see what a press does
constexpr int kDragFrames = 24;
constexpr int kRestFrames = 15;  // frames that a dragging finger rests before it lifts, so that nothing is flung
constexpr int kDrawnBefore = 2;  // frames: drawing takes long on a machine without a graphics chip

int FrameAt(double time) { return static_cast<int>(std::lround(time * kFrameRate)); }

void Feed(const Moments::Touch& touch, int64_t finger, int frame) {
  const int since = frame - FrameAt(touch.time), last = touch.to ? kDragFrames + kRestFrames : kTapFrames;
  if (since < 0 || since > last) return;
  const float part = touch.to ? std::min(static_cast<float>(since) / kDragFrames, 1.0f) : 0;
  const Vec2 place = glm::mix(touch.place, touch.to.value_or(touch.place), part);
  using Change = Pointer::Change;
  const Change change = since == 0 ? Change::Press : since == last ? Change::Release : Change::Move;
  Pointer::Feed({change, finger, Screen::FromWindow(static_cast<float>(Screen::InWindow().x) + place.x, place.y)});
}

}  // namespace

void Moments::Draw(const std::string& path) const {
  std::vector<double> sorted = times;
  std::ranges::sort(sorted);
  Strip strip;
  for (int frame = 0; strip.Count() < sorted.size(); frame++) {
    for (size_t i = 0; i < touches.size(); i++) Feed(touches[i], static_cast<int64_t>(i), frame);
    const bool isSeen = FrameAt(sorted[strip.Count()]) <= frame + kDrawnBefore;
    App::Step(1.0 / kFrameRate, isSeen);
    while (strip.Count() < sorted.size() && FrameAt(sorted[strip.Count()]) <= frame) strip.Add();
    if (isSeen) Window::Present();
  }
  strip.Write(path);
}
