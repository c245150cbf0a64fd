#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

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

  using Pixels = std::function<std::string()>;  // rows from the top
  Texture(int width, int height, Kind kind, Pixels pixels = {}, bool smallerVersions = false);
  ~Texture();
  Texture(const Texture&) = delete;
  Texture& operator=(const Texture&) = delete;

  void Update(int x, int y, int width, int height, const void* pixels);  // what `pixels` gives has it already
  int Width() const { return width; }
  int Height() const { return height; }
  Kind GetKind() const { return kind; }
  uint32_t Handle() const;  // 0 while no window is open

 private:
  bool IsOnCard() const;
  int width, height;
  Kind kind;
  Pixels pixels;
  bool smallerVersions;
  mutable uint32_t handle = 0;
  mutable int window = 0;  // in which the handle is known
};

}  // namespace engine
