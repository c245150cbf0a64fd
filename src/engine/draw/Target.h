#pragma once
#include <memory>

#include "engine/core/Math.h"
#include "engine/draw/Sprite.h"

namespace engine {

// While one lives, drawing goes into a picture instead of the screen.
class Target {
 public:
  Target(const Sprite& picture, const Color& background);
  ~Target();
  Target(const Target&) = delete;
  Target& operator=(const Target&) = delete;

  // Makes a picture for so many of the game's pixels, as sharp as the window is. One that has another size becomes the
  // new one, so that who shows it needn't ask again.
  static void Fit(std::shared_ptr<Sprite>& picture, Vec2 size, float sharpness = 1);
  static std::shared_ptr<Sprite> CopyOf(const Sprite& picture);

 private:
  uint32_t frame = 0;
};

}  // namespace engine
