#include "engine/draw/PicturePages.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <array>
#include <optional>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/Guard.h"
#include "engine/draw/PictureLayout.h"
#include "engine/draw/Window.h"

namespace engine {
namespace {

// A run or a screen shows about one page of pictures at a time, and home with all panels beside it fits on these.
constexpr int kPages = 5, kSide = PictureLayout::kPage, kSizes = PictureLayout::kSizes;

// What is free on a page is kept as rectangles that don't overlap.
struct Free {
  IVec2 place, size;
};

struct Page {
  std::vector<Free> free{{IVec2(0), IVec2(kSide)}};
  uint32_t filling = 1;
  uint64_t needed = 0;  // when it was needed last

  // In the corner of the rectangle that fits best along one side. The larger part of what is left stays in one piece.
  std::optional<IVec2> Take(IVec2 room) {
    const auto waste = [room](const Free& each) {
      const IVec2 left = each.size - room;
      return std::min(left.x, left.y) < 0 ? kSide : std::min(left.x, left.y);
    };
    const auto best = std::ranges::min_element(free, {}, waste);
    if (best == free.end() || waste(*best) == kSide) return {};
    const auto [place, size] = *best;
    free.erase(best);
    const IVec2 left = size - room;
    const bool isWideBelow = left.x < left.y;
    const Free beside{{place.x + room.x, place.y}, {left.x, isWideBelow ? room.y : size.y}};
    const Free below{{place.x, place.y + room.y}, {isWideBelow ? size.x : room.x, left.y}};
    for (const Free& each : {beside, below}) {
      if (std::min(each.size.x, each.size.y) > 0) free.push_back(each);
    }
    return place;
  }
};

struct State {
  std::array<Page, kPages> pages;
  uint32_t fillings = 1;
  uint64_t now = 1;
  GLuint handle = 0;
  int window = 0;  // that the handle belongs to
};
State state;

void Empty(Page& page) {
  page.free = {{IVec2(0), IVec2(kSide)}};
  page.filling = ++state.fillings;
}

void Open() {
  if (!Window::IsOpen() || state.window == Window::Number()) return;
  state.window = Window::Number();
  for (Page& page : state.pages) Empty(page);
  glGenTextures(1, &state.handle);
  glBindTexture(GL_TEXTURE_2D_ARRAY, state.handle);
  glTexStorage3D(GL_TEXTURE_2D_ARRAY, kSizes, GL_RGBA8, kSide, kSide, kPages);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

// What can't be read isn't seen, but all the rest is.
void Store(const std::function<std::string_view()>& read, IVec2 room, int page, IVec2 place) {
  size_t whole = 0;
  for (int i = 0; i < kSizes; i++) whole += 4 * static_cast<size_t>(room.x >> i) * static_cast<size_t>(room.y >> i);
  std::string_view pixels;
  std::string nothing;
  const bool isRead = Guarded("a picture", [&] {
    pixels = read();
    if (pixels.size() < whole) throw Error("it is too short: build the game anew");
  });
  if (!isRead) pixels = nothing = std::string(whole, '\0');
  glBindTexture(GL_TEXTURE_2D_ARRAY, state.handle);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
  for (int i = 0; i < kSizes; i++) {
    const IVec2 at(place.x >> i, place.y >> i), size(room.x >> i, room.y >> i);
    const size_t bytes = static_cast<size_t>(size.x) * static_cast<size_t>(size.y) * 4;
    glTexSubImage3D(GL_TEXTURE_2D_ARRAY, i, at.x, at.y, page, size.x, size.y, 1, GL_RGBA, GL_UNSIGNED_BYTE,
                    pixels.data());
    pixels.remove_prefix(bytes);
  }
}

}  // namespace

bool PicturePages::Holds(const Place& place) {
  Open();  // a new window holds nothing
  Page& page = state.pages[static_cast<size_t>(place.page)];
  if (place.filling != page.filling) return false;
  page.needed = state.now;
  return true;
}

PicturePages::Place PicturePages::Bring(const std::function<std::string_view()>& pixels, IVec2 size) {
  Open();
  const IVec2 room(PictureLayout::WithBorder(size.x), PictureLayout::WithBorder(size.y));
  if (std::max(room.x, room.y) > kSide) throw Error("a picture is larger than a page");
  const auto put = [&](Page& page) -> Place {
    const std::optional<IVec2> place = page.Take(room);
    if (!place) return {};
    page.needed = state.now;
    const int number = static_cast<int>(&page - state.pages.data());
    if (Window::IsOpen()) Store(pixels, room, number, *place);
    return {number, page.filling, Vec2(*place + PictureLayout::kBorder) / static_cast<float>(kSide),
            Vec2(size) / static_cast<float>(kSide)};
  };
  for (Page& page : state.pages) {
    if (const Place place = put(page); place.filling > 0) return place;
  }
  Page& oldest = *std::ranges::min_element(state.pages, {}, &Page::needed);
  if (oldest.needed == state.now) return {};
  Empty(oldest);
  return put(oldest);
}

void PicturePages::Release() { state.now++; }

uint32_t PicturePages::Handle() {
  Open();
  return state.handle;
}

}  // namespace engine
