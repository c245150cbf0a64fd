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

  static std::shared_ptr<Sprite> NewSprite(float sharpness = 1);               // as large as the screen is drawn
  static void FitToScreen(std::shared_ptr<Sprite>& picture, float sharpness);  // anew only when it has to be
  static std::shared_ptr<Sprite> CopyOf(const Sprite& picture);

 private:
  uint32_t frame = 0;
};

}  // namespace engine
