#pragma once
#include <glm/mat4x4.hpp>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Math.h"
#include "engine/draw/Sprite.h"
#include "engine/world/Screen.h"

namespace engine {

// What may be done to a picture beside its color. Each is a value per quad, so that it costs no draw call.
struct Effect {
  float flash = 0;                                             // 0 to 1: filled with the second color
  float grey = 0;                                              // 0 to 1
  float glow = 0;                                              // 0 to 1: brighter than drawn
  float light = 0;                                             // 0 to 1: adds to what is behind instead of covering it
  Color second;                                                // of the flash; of the outline for glyphs
  float outline = 0;                                           // glyphs: width as a part of the greatest one
  float shinePlace = 0, shineStrength = 0, shineWidth = 0.1f;  // a band of light across it, 0 to 1 from end to end
};

// Four corners to be drawn, counter-clockwise: lower left, lower right, upper right, upper left. Two may coincide.
struct Quad {
  Vec3 corners[4];
  Vec2 uvs[4];
  Vec2 partLow{0}, partHigh{1};  // which part of the whole thing this is: a shine crosses all of it

  Quad() = default;
  Quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec2 uvLow, Vec2 uvHigh)  // v grows downwards
      : corners{a, b, c, d}, uvs{{uvLow.x, uvHigh.y}, uvHigh, {uvHigh.x, uvLow.y}, uvLow} {}
};

// All drawing goes through here: quads are gathered and drawn together as long as their textures fit into the units of
// the graphics card. Later ones cover earlier ones.
class Batch {
 public:
  static void Begin(const glm::mat4& toClip);  // coordinates of what follows; the y axis goes up
  static void Add(const Texture& texture, const Quad& quad, const Color& color, const Effect& effect = {});
  static void Flush();

  // What lies outside is not drawn: in the screen's pixels, as lower left corner and size.
  struct Clip {
    Vec2 low, high;
    bool operator==(const Clip&) const = default;
  };
  static void SetClip(const std::optional<Clip>& clip);

  static void SetArea(const Screen::Area& area);     // what is drawn to: the screen's part of the window, or a picture
  static void BeginFrame(const Color& background);   // clears the screen
  static int DrawCalls();                            // since BeginFrame
  static void SavePicture(const std::string& path);  // of the screen as drawn, as PNG
  static std::vector<uint32_t> ReadPixels(int& width, int& height);  // rows from the top
  static void Close();
};

}  // namespace engine
