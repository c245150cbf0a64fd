#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Math.h"
#include "engine/draw/Texture.h"

namespace engine {

// A glyph in a texture of distances, so that one drawing is sharp at every size and can have an outline. Measures are
// parts of the font size, from the pen's place on the base line.
struct Glyph {
  std::shared_ptr<Texture> texture;  // null: nothing to draw
  Vec2 uvLow{0}, uvHigh{0};
  Vec2 low{0}, high{0};
  float pixels = 1;  // the font size at which it was drawn
  float bold = 0;    // how much wider it gets on each side
};

// The character of a text that begins at a byte. `place` moves on to the next one.
char32_t NextCharacter(std::string_view text, size_t& place);

// The game's letters, with another font for the scripts that the first one lacks. A letter that none has is a box.
class Font {
 public:
  static constexpr float kAscent = 0.92f, kDescent = 0.24f;
  static constexpr float kLineHeight = 1.18f;

  struct Placed {
    const Glyph* glyph;
    Vec2 shift;     // from the pen: accents stand over the letter before them
    float advance;  // distance to the next letter
    int byte;       // where its character begins in the text
  };
  // One line, without line breaks and tags. The result's places are parts of the font size.
  static std::vector<Placed> Shape(std::string_view text);
  static std::string Lacking(std::string_view text);  // its letters that no font has
  // Chinese and Japanese share characters, but each writes them a little differently. "ja", "ko", "zh", "zh-Hant".
  static void SetLanguage(std::string_view language);
  static void DropTextures();
};

}  // namespace engine
