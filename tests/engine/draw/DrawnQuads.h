#pragma once
#include <functional>
#include <string>

#include "engine/draw/Texture.h"
#include "engine/text/TextLayout.h"

namespace engine {

// Tells in words what is drawn, which then goes nowhere: a line for each picture, in the order in which they cover each
// other, with its place in the screen's pixels, the part of it that is seen, and what was done to its colors. It needs
// no window.
class DrawnQuads {
 public:
  static std::string Of(const std::function<void()>& draw);
  static std::string OfFrame();                       // all that a window would show now, in words
  static std::string NameOf(const Texture& texture);  // "made" when the build didn't draw it
};

// Letters with all effects.
inline const TextLook kFieryLook{.outline = {0.6f, 0, 0, 1},
                                 .outlineWidth = 0.25f,
                                 .shadow = 0.2f,
                                 .top = {1, 1, 0, 1},
                                 .bottom = {1, 0.3f, 0, 1},
                                 .upperEdge = 0.8f};

}  // namespace engine
