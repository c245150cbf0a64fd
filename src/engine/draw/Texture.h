#pragma once
#include <cstdint>
#include <memory>

namespace engine {

// Pixels for drawing. Without a window it only knows its size.
class Texture {
 public:
  enum class Kind {
    Color,     // red, green, blue, alpha; colors multiplied by their alpha
    Distance,  // one value: how deep inside or far outside a glyph
  };

  Texture(int width, int height, Kind kind, const void* pixels = nullptr, bool smallerVersions = false);
  ~Texture();
  Texture(const Texture&) = delete;
  Texture& operator=(const Texture&) = delete;

  void Update(int x, int y, int width, int height, const void* pixels);
  int Width() const { return width; }
  int Height() const { return height; }
  Kind GetKind() const { return kind; }
  uint32_t Handle() const { return handle; }

 private:
  int width, height;
  Kind kind;
  uint32_t handle = 0;
};

}  // namespace engine
