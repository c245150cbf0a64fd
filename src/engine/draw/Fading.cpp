/*
 * Draws a group of quads as one picture and shows that with a single alpha, so that overlapping
 * parts don't shine through each other. Begin sends drawing to an Aside; End turns it into pixels,
 * reserves a place on a page and adds one quad showing that place to whatever was drawn to before.
 * The page itself is filled only when Batch::Flush calls DrawPages, and FreePages makes it
 * available again. Begin and End must pair like a stack, since the shared depth chooses the Aside.
 */
#include "engine/draw/Fading.h"

#include <deque>
#include <glm/gtc/matrix_transform.hpp>
#include <utility>

#include "engine/draw/Target.h"

namespace engine {
namespace {

// Keeps smoothed texture reads at a picture's edge from picking up its neighbour.
constexpr int kGap = 1;  // between pictures, in pixels

}  // namespace

// Pictures fill a page in rows from left to right; `row` is the height of the tallest in the
// current row.
struct Fading::Page {
  Sprite picture;
  size_t depth = 0;           // a picture may hold others, which lie on pages of their own
  int x = 0, y = 0, row = 0;  // where the next picture goes
  bool isDrawn = false;       // takes no more pictures
  Batch::Aside content;

  bool IsEmpty() const { return x == 0 && y == 0 && !isDrawn; }
  int Width() const { return picture.texture->Width(); }
  int Height() const { return picture.texture->Height(); }
  void BeginAnew(size_t newDepth, int width, int height) {
    depth = newDepth;
    // A texture that is large enough is used again.
    if (picture.texture && Width() >= width && Height() >= height) return;
    picture.texture = std::make_shared<Texture>(width, height);
  }
  bool HasRoom(int width, int height) const {
    if (isDrawn) return false;
    return x + width <= Width() ? y + height <= Height() : width <= Width() && y + row + height <= Height();
  }
  Vec2 Take(int width, int height) {
    // Expects that HasRoom agreed. On a page 100 wide with x 60, y 0 and row 30, a picture 50 wide
    // goes to (0, 30).
    if (x + width > Width()) x = 0, y += std::exchange(row, 0);
    const Vec2 place(x, y);
    x += width;
    row = std::max(row, height);
    return place;
  }
  // What lies between `low` and `high`, in pixels of the target, comes to `place`. `isCut`: some of it lies beyond.
  void Add(Batch::Aside& drawn, Vec2 place, Vec2 low, Vec2 high, float scale, bool isCut) {
    // ApplyClip multiplies clips by this factor, so they are divided by it here to come out in the
    // page's pixels.
    const float pageScale = static_cast<float>(Width()) / Screen::kWidth;
    const Vec2 shift = place - low;
    const Batch::Clip own{place / pageScale, (place + high - low) / pageScale, {}};
    const auto moved = [&](Vec2 point) { return (point * scale + shift) / pageScale; };
    for (const Batch::Aside::Stretch& stretch : drawn.stretches) {
      std::optional<Batch::Clip> clip;
      // Without this clip, parts beyond the cut would be drawn over neighbouring pictures.
      if (isCut) clip = own;
      if (const std::optional<Batch::Clip>& inner = stretch.view.clip) {
        const SoftEnds& ends = inner->ends;
        clip = {
            glm::max(own.low, moved(inner->low)),
            glm::min(own.high, moved(inner->high)),
            {moved(ends.low), moved(ends.high), ends.fromLow * scale / pageScale, ends.fromHigh * scale / pageScale}};
      }
      // Its quads simply continue the stretch before. Matrices needn't be compared, since ToPixels
      // has already applied them.
      if (!content.stretches.empty() && content.stretches.back().view.clip == clip) continue;
      // Counted from what the page holds so far, so this must come before the appending below:
      // after 3 runs, run 2 becomes run 5.
      content.stretches.push_back({{glm::mat4(1), clip, {}},
                                   content.quads.runs.size() + stretch.firstRun,
                                   content.quads.vertices.size() + stretch.firstVertex});
    }
    for (Batch::Vertex& vertex : drawn.quads.vertices) vertex.position += Vec3(shift, 0);
    const auto append = [](auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); };
    append(content.quads.runs, drawn.quads.runs);
    append(content.quads.vertices, drawn.quads.vertices);
  }
};

struct Fading::State {
  // Both are deques because references to their elements must survive when more are added at the
  // end.
  std::deque<Page> pages;
  std::deque<Batch::Aside> open;  // reused from frame to frame
  size_t depth = 0;
  bool isWaiting = false, isDrawing = false;
  const Batch::Kept* unfinished = nullptr;  // a drawing that waits for a page: the pages that it shows must stay
};
Fading::State Fading::state;

void Fading::Begin() {
  if (state.open.size() == state.depth) state.open.emplace_back();
  Batch::Aside& aside = state.open[state.depth++];
  aside.Clear();
  // Read before SetAside, after which Now would return the view of this very aside.
  aside.view = Batch::Now();
  aside.view.clip.reset();  // the finished picture is cut, not its parts
  outer = Batch::SetAside(&aside);
}

// Turns what was drawn into pixels of a target of this size, and returns the corners between which they lie.
std::pair<Vec2, Vec2> Fading::ToPixels(Batch::Aside& drawn, Vec2 size) {
  std::vector<Batch::Vertex>& vertices = drawn.quads.vertices;
  // With no vertices these stay crossed, and End then finds nothing to show.
  Vec2 first(INFINITY), last(-INFINITY);
  for (size_t i = 0; i < drawn.stretches.size(); i++) {
    const glm::mat4& toClip = drawn.stretches[i].view.toClip;
    const size_t end = i + 1 < drawn.stretches.size() ? drawn.stretches[i + 1].firstVertex : vertices.size();
    for (size_t k = drawn.stretches[i].firstVertex; k < end; k++) {
      const glm::vec4 place = toClip * glm::vec4(vertices[k].position, 1);
      // From -1 to 1 into pixels: 0 on a width of 200 becomes 100.
      const Vec2 pixel = (Vec2(place) / place.w + Vec2(1)) / 2.0f * size;
      vertices[k].position = {pixel, 0};
      first = glm::min(first, pixel);
      last = glm::max(last, pixel);
    }
  }
  return {first, last};
}

void Fading::End() {
  Batch::Aside& drawn = state.open[--state.depth];
  // From here on Now and Add concern the surroundings, where the finished picture belongs.
  Batch::SetAside(outer);
  if (alpha <= 0 || drawn.stretches.empty()) return;

  // A copy, since PageFor may flush, and drawing pages changes the view.
  const Batch::View view = Batch::Now();
  const Vec2 size(view.area.width, view.area.height);
  const float scale = size.x / Screen::kWidth;
  const auto [first, last] = ToPixels(drawn, size);
  // Whole pixels around the drawing: 10.3 to 20.6 becomes 10 to 21.
  Vec2 low = glm::max(glm::floor(first), Vec2(0)), high = glm::min(glm::ceil(last), size);
  if (view.clip) {
    low = glm::max(low, glm::floor(view.clip->low * scale));
    high = glm::min(high, glm::ceil(view.clip->high * scale));
  }
  // Written this way round, it also leaves when a corner is no number.
  if (!(low.x < high.x && low.y < high.y)) return;

  const int width = static_cast<int>(high.x - low.x) + kGap, height = static_cast<int>(high.y - low.y) + kGap;
  Page& page = PageFor(width, height);
  const Vec2 place = page.Take(width, height), pageSize(page.Width(), page.Height());
  page.Add(drawn, place, low, high, scale, first.x < low.x || first.y < low.y || last.x > high.x || last.y > high.y);
  state.isWaiting = true;

  // Undoes the surrounding matrix, so that the quad lands on exactly the pixels it was made from.
  const glm::mat4 fromClip = glm::inverse(view.toClip);
  const auto corner = [&](float x, float y) {
    const glm::vec4 at = fromClip * glm::vec4(Vec2(x, y) / size * 2.0f - Vec2(1), 0, 1);
    return Vec3(at) / at.w;
  };
  // The page's v grows upward here, so the two v values are passed exchanged to Quad, which
  // expects the opposite.
  const Vec2 from = place / pageSize, to = (place + high - low) / pageSize;
  Batch::Add(*page.picture.texture,
             {corner(low.x, low.y),
              corner(high.x, low.y),
              corner(high.x, high.y),
              corner(low.x, high.y),
              {from.x, to.y},
              {to.x, from.y}},
             {1, 1, 1, alpha});
}

// A page with room for a picture of this size.
Fading::Page& Fading::PageFor(int width, int height) {
  constexpr size_t kUsual = 4;  // with more pages in use, earlier drawing is finished first, which frees them
  const Screen::Area area = Batch::Now().area;
  const auto find = [&]() -> Page* {
    for (Page& page : state.pages) {
      if (page.IsEmpty()) page.BeginAnew(state.depth, area.width + kGap, area.height + kGap);
      if (page.depth == state.depth && page.HasRoom(width, height)) return &page;
    }
    return nullptr;
  };
  Page* page = find();
  if (!page && state.depth == 0 && state.pages.size() >= kUsual) {
    // At depth 0 this is the drawing that End is finishing. It may show pages of inner fadings,
    // which the flush must not free.
    state.unfinished = &state.open[0].quads;
    Batch::Flush();
    state.unfinished = nullptr;
    page = find();
  }
  if (page) return *page;
  state.pages.emplace_back().BeginAnew(state.depth, area.width + kGap, area.height + kGap);
  return state.pages.back();
}

bool Fading::IsWaiting() { return state.isWaiting; }

void Fading::DrawPages() {
  // Reset first, or a flush during the drawing below would start this again.
  state.isWaiting = false;
  state.isDrawing = true;
  size_t deepest = 0;
  for (const Page& page : state.pages) deepest = std::max(deepest, page.depth);
  // Deepest first, as pages further out show those further in.
  for (size_t depth = deepest + 1; depth-- > 0;) {
    for (Page& page : state.pages) {
      Batch::Aside& content = page.content;
      if (page.depth != depth || content.stretches.empty()) continue;
      const Target target(page.picture, {0, 0, 0, 0});
      Batch::Begin(glm::ortho(0.0f, static_cast<float>(page.Width()), 0.0f, static_cast<float>(page.Height())));
      for (size_t i = 0; i < content.stretches.size(); i++) {
        const Batch::Aside::Stretch& stretch = content.stretches[i];
        const bool isLast = i + 1 == content.stretches.size();
        Batch::SetClip(stretch.view.clip);
        // A stretch lasts until the first run of the next one.
        Batch::Add(content.quads, stretch.firstRun,
                   isLast ? content.quads.runs.size() : content.stretches[i + 1].firstRun, stretch.firstVertex);
      }
      content.Clear();
      page.isDrawn = true;
    }
  }
  state.isDrawing = false;
}

void Fading::FreePages() {
  // Quads of an open fading may still show pages, and so may pages that are yet to be drawn.
  if (state.depth > 0 || state.isDrawing) return;
  const auto isShown = [](const Page& page) {
    const auto shows = [&page](const auto& run) { return run.texture == page.picture.texture; };
    return state.unfinished && std::ranges::any_of(state.unfinished->runs, shows);
  };
  for (Page& page : state.pages) {
    if (!isShown(page)) page.x = page.y = page.row = 0, page.isDrawn = false;
  }
}

void Fading::Close() { state = {}; }

}  // namespace engine
