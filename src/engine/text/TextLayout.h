#pragma once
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
  RECORD(TextLook, outline, outlineWidth, shadow)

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
// <color=#RRGGBB>, <color=red>, <size=40>, <size=150%>, <material="look">, <sprite index=0>, <link="id">, <b>; each but
// the sprite is closed by its end tag. Other tags vanish without effect.
class TextLayout {
 public:
  TextLayout() = default;
  TextLayout(std::string_view text, const TextStyle& style, Vec2 room);

  Vec2 Size() const { return size; }           // of the text itself
  float FontSize() const { return fontSize; }  // after shrinking
  int CharacterCount() const { return characters; }
  int LinkAt(Vec2 point) const;  // the link's index, -1 for none
  const std::string& LinkId(int index) const;

  // `place` turns a point of the room into one of the batch. Only the first `visible` characters are drawn.
  template <class Place>
  void Draw(Place&& place, float alpha, const Color& tint = {}, int visible = INT32_MAX) const {
    // One layer after the other: no letter's outline covers its neighbour.
    for (const Layer layer : {Layer::Shadow, Layer::Outline, Layer::Fill}) {
      for (const Piece& piece : pieces) {
        if (piece.character >= visible) continue;
        const Vec2 low = piece.low - Vec2(0, layer == Layer::Shadow ? piece.shadow : 0);
        const Vec2 high = low + (piece.high - piece.low);
        const Quad quad(place(low), place(Vec2(high.x, low.y)), place(high), place(Vec2(low.x, high.y)), piece.uvLow,
                        piece.uvHigh);
        DrawPiece(piece, layer, quad, alpha, tint);
      }
    }
  }

  // The icons that <sprite index=N> shows.
  static void SetIcons(List<std::string> pictures);

 private:
  struct Piece {
    std::shared_ptr<Texture> texture;
    Vec2 uvLow, uvHigh, low, high;
    Color color, outline;
    float outlineWidth = 0, shadow = 0;
    int character = 0, link = -1;
  };
  enum class Layer { Shadow, Outline, Fill };
  static void DrawPiece(const Piece& piece, Layer layer, const Quad& quad, float alpha, const Color& tint);

  std::vector<Piece> pieces;
  std::vector<std::string> links;
  Vec2 size{0};
  float fontSize = 0;
  int characters = 0;
};

// The text without its tags.
std::string WithoutTags(std::string_view text);

}  // namespace engine
