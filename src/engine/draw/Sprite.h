#pragma once
#include <memory>
#include <string_view>

#include "engine/core/Math.h"
#include "engine/draw/Texture.h"

namespace engine {

// A picture as it lies in a texture. Its empty margins are cut off there.
struct Sprite {
  std::shared_ptr<Texture> texture;
  Vec2 uvLow{0}, uvHigh{1};          // of what is drawn; v grows downwards
  Vec2 size{1};                      // the whole picture in pixels, margins included
  Vec2 low{0}, high{1};              // what is drawn of it, as parts of the size, from the lower left corner
  Vec2 borderLow{0}, borderHigh{0};  // nine-slice: pixels at the left and bottom, right and top, that keep their size

  bool IsSliced() const { return borderLow != Vec2(0) || borderHigh != Vec2(0); }
};

// How many tiles of that size an area needs; none when the size is nothing or far too small.
IVec2 CountTiles(Vec2 area, Vec2 tile);

class Sprites {
 public:
  static const Sprite* Find(std::string_view name);  // "emoji/bat"; null when the build drew no such picture
  static const Sprite& White();                      // a plain area
  static bool Has(std::string_view name);
  static void DropTextures();  // the window closes
};

}  // namespace engine
