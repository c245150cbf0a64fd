#pragma once
#include <cmath>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Enum.h"
#include "engine/data/Record.h"
#include "engine/draw/Batch.h"
#include "engine/text/Align.h"
#include "engine/text/Font.h"

namespace engine {

// How letters look: exchanged as a whole, by name in tags and at run time.
struct TextLook {
  Color outline{0.063f, 0.102f, 0.169f, 1};
  float outlineWidth = 0.16f;  // of the font size
  float shadow = 0.06f;        // how far a dark copy lies below; 0 for none
  Color top, bottom;           // the text's own color is multiplied by these, from a capital's top to its foot
  float upperEdge = 0;         // 0 to 1: how light the edge is that looks up
  RECORD(TextLook, outline, outlineWidth, shadow, top, bottom, upperEdge)

  static const TextLook& Named(const std::string& name);  // the usual one when unknown
  static void SetNamed(Map<std::string, TextLook> looks);
};

struct TextStyle {
  float size = 48;
  float smallest = 0;  // shrinks down to this size until the text fits its room; 0: never
  Color color;
  TextLook look;
  Align across = Align::Middle, down = Align::Middle;
  bool wraps = true;
  float lineSpacing = 1;
  RECORD(TextStyle, size, smallest, color, look, across, down, wraps, lineSpacing)
};

// A text with its tags, laid out in a room whose lower left corner is (0, 0).
//
// <color=#RRGGBB>, <color=red>, <size=40>, <size=150%>, <material="look">, <sprite name=emoji/coin>, <link="id">, <b>;
// each but the sprite is closed by its end tag. Other tags vanish without effect.
class TextLayout {
 public:
  TextLayout() = default;
  TextLayout(std::string_view text, const TextStyle& style, Vec2 room);

  Vec2 Size() const { return size; }           // of the text itself
  float FontSize() const { return fontSize; }  // after shrinking
  int CharacterCount() const { return characters; }
  int LinkAt(Vec2 point) const;  // the link's index, -1 for none
  const std::string& LinkId(int index) const;

  // What colors the whole. Icons keep their own colors: a color of the text is not for them.
  struct Ink {
    Color letters, icons;
    float grey = 0, light = 0;
  };
  // `place` turns a point of the room into one of the batch. Only the first `visible` characters are drawn.
  template <class Place>
  void Draw(Place&& place, const Ink& ink, int visible = INT32_MAX) const {
    // First what lies under all letters: no outline covers a neighbour. What can be seen through is drawn in one go,
    // each letter in its own strip of the line, as nothing may lie on top of another.
    for (const Layer layer : {Layer::Under, Layer::Fill, Layer::Both}) {
      for (const Piece& piece : pieces) {
        if (piece.character >= visible || !IsIn(layer, piece, ink.letters)) continue;
        Vec2 low = piece.low, high = piece.high, uvLow = piece.uvLow, uvHigh = piece.uvHigh;
        if (layer == Layer::Both) {
          const float scale = (uvHigh.x - uvLow.x) / (high.x - low.x);
          uvLow.x += std::max(piece.stripLow - low.x, 0.0f) * scale;
          uvHigh.x -= std::max(high.x - piece.stripHigh, 0.0f) * scale;
          low.x = std::max(low.x, piece.stripLow);
          high.x = std::min(high.x, piece.stripHigh);
          if (low.x >= high.x) continue;
        }
        DrawPiece(piece, layer,
                  {place(low), place(Vec2(high.x, low.y)), place(high), place(Vec2(low.x, high.y)), uvLow, uvHigh},
                  ink);
      }
    }
  }

  // The pictures that <sprite index=N> shows.
  static void SetIcons(List<std::string> pictures);

 private:
  class Writer;
  struct Piece {
    std::shared_ptr<Texture> texture;
    Vec2 uvLow, uvHigh, low, high;
    float stripLow = -INFINITY, stripHigh = INFINITY;  // limits up to the neighbouring letters
    Color upper, lower;                                // of the fill, at the piece's own edges
    Effect effect;
    int character = 0, link = -1;
    bool isIcon = false;
  };
  enum class Layer { Under, Fill, Both };
  static bool IsIn(Layer layer, const Piece& piece, const Color& tint);
  static void DrawPiece(const Piece& piece, Layer layer, const Quad& quad, const Ink& ink);

  std::vector<Piece> pieces;
  std::vector<std::string> links;
  Vec2 size{0};
  float fontSize = 0;
  int characters = 0;
};

// The text without its tags.
std::string WithoutTags(std::string_view text);

}  // namespace engine
