#pragma once
#include <string>

#include "engine/text/TextLayout.h"
#include "engine/world/Renderer.h"

namespace engine {

// A short text in the world, such as the damage of a hit. Hundreds may be there at once.
class WorldText final : public Renderer {
 public:
  std::string text;
  Color color;
  float size = 1;  // height in ground units
  std::string look;

  WorldText() { queue = 4000; }
  void Draw() override;
  bool IsLying() const override { return false; }
  RECORD_OF(WorldText, Renderer, text, color, size, look)

 private:
  TextLayout layout;
  std::string laidOut, laidOutLook;
};

}  // namespace engine
