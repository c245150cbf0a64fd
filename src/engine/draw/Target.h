#pragma once
#include <memory>

#include "engine/core/Math.h"
#include "engine/draw/Batch.h"

namespace engine {

// While one lives, drawing goes into a picture instead of the screen, or of the picture that was drawn before.
class Target {
 public:
  Target(const Sprite& picture, const Color& background);
  ~Target();
  Target(const Target&) = delete;
  Target& operator=(const Target&) = delete;

  // Makes a picture for so many of the game's pixels, as sharp as the window is. One that has another size becomes the
  // new one, so that who shows it needn't ask again.
  static void Fit(std::shared_ptr<Sprite>& picture, Vec2 size, float sharpness = 1);
  static std::shared_ptr<Sprite> BlurredScreen();  // a picture of what was drawn so far, blurred

 private:
  uint32_t frame = 0, outerFrame = 0;
  Batch::Aside* aside;
  Batch::View outer;
};

}  // namespace engine
