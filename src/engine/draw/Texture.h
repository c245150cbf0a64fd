#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>

namespace engine {

// Pixels for drawing. They go to the graphics card when they are first drawn: the window may open later.
class Texture : public std::enable_shared_from_this<Texture> {
 public:
  enum class Kind {
    Color,     // red, green, blue, alpha; colors multiplied by their alpha
    Distance,  // one value: from kReach pixels outside a glyph's edge to as many inside
  };
  static constexpr int kReach = 14;   // pixels
  static constexpr int kShadow = 12;  // the room below a glyph, where its shadow may lie
  static constexpr int kPage = 2048;  // the side of a page

  using Pixels = std::function<std::string_view()>;  // rows from the top; what it shows belongs to it

  // Colors, by themselves: what is drawn to, and the odd picture that no page has.
  Texture(int width, int height, Pixels pixels = {});
  // A page. Those of one kind lie together on the graphics card, so that all of them take one of its units. Pages of
  // colors bring kVersions versions, one after the other, each half as large as the one before.
  static constexpr int kVersions = 4;
  Texture(Kind kind, Pixels pixels);
  ~Texture();
  Texture(const Texture&) = delete;
  Texture& operator=(const Texture&) = delete;

  void Update(int x, int y, int width, int height,
              const void* pixels);  // of a page; what `pixels` gives has it already
  int Width() const { return width; }
  int Height() const { return height; }
  Kind GetKind() const { return kind; }

  uint32_t Handle() const;  // of one by itself; 0 while no window is open
  int Layer() const;        // of a page, ready to be drawn; -1 for one by itself
  static uint32_t PagesHandle(Kind kind);
  // Brings one more page of colors to the graphics card. One that came only when it is first seen would be felt.
  static void PrepareNextPage();

 private:
  int width, height;
  Kind kind = Kind::Color;
  Pixels pixels;
  int layer = -1;
  mutable uint32_t handle = 0;
  mutable int window = 0;  // in which the handle is known
};

}  // namespace engine
