#include <glm/gtc/matrix_transform.hpp>
#include <utility>

#include "DrawnGame.h"
#include "engine/core/Random.h"
#include "engine/draw/Fading.h"

namespace engine {
namespace {

// Pictures on pictures as one could lay them out of coloured paper: each may be cut, and fades with all that lies on
// it.
struct Paper {
  IVec2 low, high;  // in the window's pixels, y up
  Color color;
  float alpha = 1;
  bool cuts = false;      // whether it cuts what lies on it
  bool isCoarse = false;  // drawn in units of two pixels
  std::vector<Paper> above;

  bool Covers(IVec2 pixel) const {
    return pixel.x >= low.x && pixel.x < high.x && pixel.y >= low.y && pixel.y < high.y;
  }
};

glm::vec4 Over(const glm::vec4& above, const glm::vec4& below) { return above + below * (1 - above.a); }

// The colour of a pixel with this paper on top; colours are multiplied by their alpha.
glm::vec4 Seen(const Paper& paper, IVec2 pixel, const glm::vec4& below) {
  glm::vec4 seen = paper.alpha < 1 ? glm::vec4(0) : below;
  if (paper.Covers(pixel)) {
    const Color& color = paper.color;
    seen = Over(glm::vec4(color.r * color.a, color.g * color.a, color.b * color.a, color.a), seen);
  }
  if (!paper.cuts || paper.Covers(pixel)) {
    for (const Paper& each : paper.above) seen = Seen(each, pixel, seen);
  }
  return paper.alpha < 1 ? Over(seen * paper.alpha, below) : seen;
}

class FadingTest : public DrawnGame {
 protected:
  FadingTest() {
    static const std::vector<uint32_t> white(64 * 64, 0xFFFFFFFF);
    const auto read = [] { return std::string_view(reinterpret_cast<const char*>(white.data()), 4 * white.size()); };
    for (const auto kind : {Texture::Kind::Picture, Texture::Kind::Color, Texture::Kind::Picture})
      textures.push_back(std::make_shared<Texture>(16, 16, read, kind));
  }

  Paper Any(int depth) {
    Paper paper;
    const IVec2 size(chance.Range(4, kWidth), chance.Range(4, kHeight));
    paper.low = IVec2(chance.Range(-size.x / 2, kWidth), chance.Range(-size.y / 2, kHeight)) / 2 * 2;
    paper.high = paper.low + (depth > 0 ? size : size / 2) / 2 * 2 + 2;
    paper.color = {chance.Value(), chance.Value(), chance.Value(), chance.Value() < 0.6f ? 1 : chance.Value()};
    paper.alpha = chance.Value() < 0.5f ? 1 : chance.Value();
    paper.cuts = chance.Value() < 0.4f;
    paper.isCoarse = chance.Value() < 0.3f;
    for (int i = depth > 0 ? chance.Range(0, 5) : 0; i > 0; i--) paper.above.push_back(Any(depth - 1));
    return paper;
  }

  // In units of so many of the screen's pixels in the window.
  static void Measure(float unit) {
    const Screen::Area area = Screen::InWindow();
    Batch::Begin(glm::ortho(0.0f, static_cast<float>(area.width) / unit, 0.0f, static_cast<float>(area.height) / unit));
  }

  void Draw(const Paper& paper, std::optional<Batch::Clip> clip) {
    const Fading fading(paper.alpha);
    if (paper.alpha < 1) clip.reset();  // the finished picture is cut, not its parts
    const float unit = paper.isCoarse ? 2 : 1;
    const Vec2 low = Vec2(paper.low) / unit, high = Vec2(paper.high) / unit;
    Measure(unit);
    Batch::Add(*textures[next++ % textures.size()],
               {{low, 0}, {high.x, low.y, 0}, {high, 0}, {low.x, high.y, 0}, Vec2(0), Vec2(1)}, paper.color);
    const std::optional<Batch::Clip> outer = clip;
    if (paper.cuts) {
      const float pixel = Screen::kWidth / static_cast<float>(Screen::InWindow().width);
      clip = {.low = Vec2(paper.low) * pixel, .high = Vec2(paper.high) * pixel, .ends = {}};
      if (outer) clip = {glm::max(clip->low, outer->low), glm::min(clip->high, outer->high), {}};
      Batch::SetClip(clip);
    }
    for (const Paper& each : paper.above) {
      Draw(each, clip);
      Batch::SetClip(clip);
    }
    Batch::SetClip(outer);
  }

  RandomGenerator chance{11};
  std::vector<std::shared_ptr<Texture>> textures;
  size_t next = 0;
};

// The result depends only on the papers, not on how they are gathered and drawn.
TEST_F(FadingTest, PicturesOnPicturesLookAsIfTheyWereOfPaper) {
  const std::pair<int, int> windows[] = {{kWidth, kHeight / 2}, {180, kHeight}, {kWidth, kHeight}};  // some have bars
  for (int frame = 0; frame < 5; frame++) {
    Screen::SetWindowSize(windows[frame % 3].first, windows[frame % 3].second);
    std::vector<Paper> all;
    for (int i = frame * 5; i >= 0; i--) all.push_back(Any(3));
    Batch::BeginFrame({0.2f, 0.4f, 0.6f, 1});
    for (const Paper& each : all) Draw(each, {});
    Batch::Flush();
    int width, height, wrong = 0;
    const std::vector<uint32_t> pixels = Batch::ReadPixels(width, height);
    for (int y = 1; y < height; y += 7) {
      for (int x = 1; x < width; x += 7) {
        glm::vec4 wanted(0.2f, 0.4f, 0.6f, 1);
        for (const Paper& each : all) wanted = Seen(each, {x, y}, wanted);
        const uint32_t pixel = pixels[static_cast<size_t>((height - 1 - y) * width + x)];
        for (int part = 0; part < 3; part++) {
          const float is = static_cast<float>(pixel >> (8 * part) & 0xFF);
          if (std::abs(is - wanted[part] * 255) <= 6) continue;
          if (wrong++ == 0)
            ADD_FAILURE() << "frame " << frame << " at " << x << ", " << y << ": " << is << " for "
                          << wanted[part] * 255;
        }
      }
    }
    ASSERT_EQ(wrong, 0);
  }
}

}  // namespace
}  // namespace engine
