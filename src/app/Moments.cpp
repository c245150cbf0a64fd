#include "app/Moments.h"

#include <algorithm>
#include <cmath>
#include <glm/glm.hpp>

#include "engine/App.h"
#include "engine/data/Files.h"
#include "engine/draw/Batch.h"
#include "engine/draw/Png.h"
#include "engine/draw/Window.h"
#include "engine/world/Pointer.h"
#include "engine/world/Screen.h"

using namespace engine;

namespace {

constexpr int kFrameRate = 60;
constexpr int kTapFrames = 6;  // long enough to see what a press does
constexpr int kDragFrames = 24;
constexpr int kRestFrames = 15;  // after which what was dragged stays there
constexpr int kDrawnBefore = 2;  // frames: drawing takes long on a machine without a graphics chip
constexpr int kGap = 6;          // pixels between pictures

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

struct Picture {
  std::vector<uint32_t> pixels;
  int width = 0, height = 0;
};

// Side by side and below each other, about as wide as high: so they are largest when looked at together.
Picture Gather(const std::vector<Picture>& pictures) {
  const int count = static_cast<int>(pictures.size()), width = pictures[0].width, height = pictures[0].height;
  const int columns =
      std::min(count, static_cast<int>(std::ceil(std::sqrt(count * static_cast<double>(height) / width))));
  const int rows = (count + columns - 1) / columns;
  Picture all;
  all.width = columns * (width + kGap) - kGap;
  all.height = rows * (height + kGap) - kGap;
  all.pixels.resize(static_cast<size_t>(all.width) * static_cast<size_t>(all.height));
  for (int i = 0; i < count; i++) {
    const int left = i % columns * (width + kGap), top = i / columns * (height + kGap);
    for (int y = 0; y < height; y++) {
      std::copy_n(pictures[static_cast<size_t>(i)].pixels.begin() + static_cast<ptrdiff_t>(y) * width, width,
                  all.pixels.begin() + static_cast<ptrdiff_t>(top + y) * all.width + left);
    }
  }
  return all;
}

}  // namespace

void Moments::Draw(const std::string& path) const {
  std::vector<double> sorted = times;
  std::ranges::sort(sorted);
  std::vector<Picture> pictures;
  for (int frame = 0; pictures.size() < sorted.size(); frame++) {
    for (size_t i = 0; i < touches.size(); i++) Feed(touches[i], static_cast<int64_t>(i), frame);
    const bool isSeen = FrameAt(sorted[pictures.size()]) <= frame + kDrawnBefore;
    App::Step(1.0 / kFrameRate, isSeen);
    while (pictures.size() < sorted.size() && FrameAt(sorted[pictures.size()]) <= frame) {
      Picture& picture = pictures.emplace_back();
      picture.pixels = Batch::ReadPixels(picture.width, picture.height);
    }
    if (isSeen) Window::Present();
  }
  const Picture all = Gather(pictures);
  Files::Write(path, EncodePng(all.pixels, all.width, all.height));
}
