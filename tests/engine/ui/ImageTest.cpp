#include <gtest/gtest.h>

#include "DrawnGame.h"
#include "engine/draw/Batch.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"

namespace engine {
namespace {

class ImageTest : public DrawnGame {
 protected:
  ImageTest() {
    canvas->Add<Rect>();
    canvas->Add<Canvas>();
    AddImage(Color{0.1f, 0.2f, 0.6f, 1}, Screen::Size());
  }
  Image* AddImage(const Color& color, Vec2 size) {
    SceneObject* object = SceneObject::Make("image", canvas);
    object->Add<Rect>()->SetSize(size);
    auto* image = object->Add<Image>();
    image->color = color;
    return image;
  }
  struct Pixel {
    int r, g, b;
  };
  // From the lower left corner, in parts of the screen.
  Pixel At(Vec2 place) {
    int width, height;
    const std::vector<uint32_t> pixels = Batch::ReadPixels(width, height);
    const auto x = static_cast<int>(place.x * static_cast<float>(width));
    const auto y = static_cast<int>((1 - place.y) * static_cast<float>(height));
    const uint32_t pixel = pixels[static_cast<size_t>(y * width + x)];
    const auto part = [pixel](int shift) { return static_cast<int>(pixel >> shift & 0xFF); };
    return {part(0), part(8), part(16)};
  }
  SceneObject* canvas = SceneObject::Make("canvas");
};

TEST_F(ImageTest, LightBrightensWhatIsBehind) {
  Image* glow = AddImage({1, 0.8f, 0.2f, 0.5f}, {400, 400});
  Step(2);
  EXPECT_LT(At({0.5f, 0.5f}).b, 110);  // painted over blue, gold turns it to mud
  glow->light = 1;
  Step(1);
  const Pixel lit = At({0.5f, 0.5f});
  EXPECT_NEAR(lit.r, 153, 3);
  EXPECT_NEAR(lit.g, 153, 3);
  EXPECT_NEAR(lit.b, 179, 3);
}

}  // namespace
}  // namespace engine
