#pragma once
#include <array>
#include <glm/mat4x4.hpp>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/core/Math.h"
#include "engine/draw/Sprite.h"
#include "engine/world/Screen.h"

namespace engine {

// Effects on a picture. They are values of each quad, so that they need no draw call of their own.
struct Effect {
  float flash = 0;  // 0 to 1: filled with the second color, but for its dark rim
  float grey = 0;   // 0 to 1
  float glow = 0;   // 0 to 1: brighter than drawn
  float light = 0;  // 0 to 1: adds to what is behind instead of covering it
  Color second;     // of the flash; of a glyph's outline and shadow
  float shinePlace = 0, shineStrength = 0, shineWidth = 0.1f;  // a band of light across it, 0 to 1 from end to end

  // Glyphs only, in pixels of their drawing.
  float outline = 0;    // up to Texture::kReach
  float bold = 0;       // how far the edge moves outward
  float shadow = 0;     // how far a copy lies below, up to Texture::kShadow
  float upperEdge = 0;  // 0 to 1: how light the edge is that looks up

  bool operator==(const Effect&) const = default;
};

// `grey`: 0 keeps the colour, 1 makes it wholly grey.
inline Color Greyed(const Color& color, float grey) {
  const float middle = (color.r + color.g + color.b) / 3;
  const auto part = [&](float value) { return value + (middle - value) * grey; };
  return {part(color.r), part(color.g), part(color.b), color.a};
}

// Four corners to be drawn, counter-clockwise: lower left, lower right, upper right, upper left. Two may coincide.
struct Quad {
  Vec3 corners[4];
  Vec2 uvs[4];
  Vec2 partLow{0}, partHigh{1};  // the part of the whole picture in this quad, for a shine that crosses all of it

  Quad() = default;
  Quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec2 uvLow, Vec2 uvHigh)  // v grows downwards
      : corners{a, b, c, d}, uvs{{uvLow.x, uvHigh.y}, uvHigh, {uvHigh.x, uvLow.y}, uvLow} {}
};

// From these edges inward things appear little by little, over so many of the screen's pixels; 0: at once.
struct SoftEnds {
  Vec2 low{0}, high{0}, fromLow{0}, fromHigh{0};
  bool operator==(const SoftEnds&) const = default;
};

// All drawing goes through here: quads are gathered and drawn together, at once as long as their textures fit onto the
// graphics card and into its units. Later ones cover earlier ones.
class Batch {
  struct Vertex {
    Vec3 position;
    Vec2 uv;  // of the texture; when it is drawn, of the page where that lies
    std::array<uint8_t, 4> color, second;
    std::array<uint8_t, 4> effect;  // flash, grey, glow, light; of glyphs the upper edge, outline, boldness, light
    std::array<uint8_t, 4> shine;   // where across the whole, the band's place, its strength; of glyphs the shadow
    float unit;                     // the page, or 256 and more for textures by themselves; half more for distances
    float shineWidth;               // of glyphs the texture's
  };
  struct State;

 public:
  static void Begin(const glm::mat4& toClip);  // coordinates of what follows; the y axis goes up
  static void Add(const Texture& texture, const Quad& quad, const Color& color, const Effect& effect = {}) {
    Add(texture, quad, color, color, effect);
  }
  // From one color at the upper corners to another at the lower ones.
  static void Add(const Texture& texture, const Quad& quad, const Color& upper, const Color& lower,
                  const Effect& effect);
  static void Flush();

  // A drawing that stays the same for many frames, recorded once.
  class Kept {
   public:
    bool IsEmpty() const { return runs.empty(); }
    void Clear() { runs.clear(), vertices.clear(); }

   private:
    friend class Batch;
    friend class Fading;
    struct Run {
      std::shared_ptr<const Texture> texture;
      size_t size;  // number of vertices
    };
    // Adds nothing to runs before `firstRun`.
    void Append(const Texture& texture, std::span<const Vertex> quads, size_t firstRun = 0);
    std::vector<Run> runs;
    std::vector<Vertex> vertices;
  };
  static void Add(const Kept& kept);
  // While one lives, what is drawn is also recorded.
  class Keeping {
   public:
    explicit Keeping(Kept& kept);
    ~Keeping();
    Keeping(const Keeping&) = delete;
    Keeping& operator=(const Keeping&) = delete;
  };

  // What lies outside is not drawn: in the screen's pixels, lower left and upper right corner.
  struct Clip {
    Vec2 low, high;
    SoftEnds ends;
    bool operator==(const Clip&) const = default;
  };
  static void SetClip(const std::optional<Clip>& clip);

  // All that decides where and how something is drawn.
  struct View {
    glm::mat4 toClip{1};
    std::optional<Clip> clip;
    Screen::Area area;
  };
  static const View& Now();

  static void SetArea(const Screen::Area& area);     // what is drawn to: the screen's part of the window, or a picture
  static void BeginFrame(const Color& background);   // clears the screen
  static int DrawCalls();                            // since BeginFrame
  static void SavePicture(const std::string& path);  // of the screen as drawn, as PNG
  static std::vector<uint32_t> ReadPixels(int& width, int& height);  // rows from the top
  static void Close();

 private:
  friend class Fading;
  friend class Target;

  // While one is set, drawing goes there instead of to the screen.
  struct Aside {
    struct Stretch {  // vertices that are drawn in one view
      View view;
      size_t firstRun, firstVertex;
    };
    View view;
    bool isNewView = true;
    Kept quads;
    std::vector<Stretch> stretches;

    void BeginStretch();
    void Clear() { quads.Clear(), stretches.clear(), isNewView = true; }
  };
  static Aside* SetAside(Aside* aside);  // returns the previous one
  static void Add(const Kept& kept, size_t firstRun, size_t lastRun, size_t firstVertex);
  static void Draw();
  static bool Place(const Texture& texture, std::span<Vertex> quads);
  static void Send(std::span<const Vertex> quads);
  static State state;
};

}  // namespace engine
