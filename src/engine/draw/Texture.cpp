#include "engine/draw/Texture.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/draw/Window.h"

namespace engine {
namespace {

void Smooth(GLenum target) {
  glTexParameteri(target, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(target, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(target, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(target, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

// Pages of glyphs lie together on the graphics card, so that all of them take one of its units.
class GlyphPages {
 public:
  int Add(const Texture::Pixels& pixels) {
    const auto free = std::ranges::find(layers, nullptr, &Layer::pixels);
    const auto place = free == layers.end() ? layers.emplace(free) : free;
    *place = {&pixels, false};
    return static_cast<int>(place - layers.begin());
  }
  void Remove(int layer) { At(layer) = {}; }

  bool Has(int layer) const { return IsOpen() && layers[static_cast<size_t>(layer)].isThere; }
  void Bring(int layer) {
    if (!IsOpen()) Open();
    if (!At(layer).isThere) Store(layer);
  }
  GLuint Handle() const { return IsOpen() ? handle : 0; }

 private:
  struct Layer {
    const Texture::Pixels* pixels = nullptr;
    bool isThere = false;  // on the graphics card
  };
  Layer& At(int layer) { return layers[static_cast<size_t>(layer)]; }
  bool IsOpen() const { return room >= layers.size() && window == Window::Number(); }

  // Pages that were on the graphics card have to move, and are sent again.
  void Open() {
    const bool isSameWindow = window == Window::Number();
    if (isSameWindow) glDeleteTextures(1, &handle);
    window = Window::Number();
    room = layers.size();
    glGenTextures(1, &handle);
    glBindTexture(GL_TEXTURE_2D_ARRAY, handle);
    glTexStorage3D(GL_TEXTURE_2D_ARRAY, 1, GL_R8, Texture::kPage, Texture::kPage, static_cast<GLsizei>(room));
    Smooth(GL_TEXTURE_2D_ARRAY);
    for (size_t i = 0; i < layers.size(); i++) {
      if (std::exchange(layers[i].isThere, false) && isSameWindow) Store(static_cast<int>(i));
    }
  }

  void Store(int layer) {
    At(layer).isThere = true;
    glBindTexture(GL_TEXTURE_2D_ARRAY, handle);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, 0, 0, layer, Texture::kPage, Texture::kPage, 1, GL_RED, GL_UNSIGNED_BYTE,
                    (*At(layer).pixels)().data());
  }

  std::vector<Layer> layers;
  GLuint handle = 0;
  size_t room = 0;
  int window = 0;  // that the handle belongs to
};

GlyphPages& Glyphs() {
  static auto* glyphs = new GlyphPages;
  return *glyphs;
}

}  // namespace

Texture::Texture(int width, int height, Pixels given, Kind kind)
    : width(width), height(height), kind(kind), pixels(std::move(given)) {
  if (kind == Kind::Distance) layer = Glyphs().Add(pixels);
}

Texture::~Texture() {
  if (layer >= 0) Glyphs().Remove(layer);
  if (handle && Window::IsOpen() && window == Window::Number()) glDeleteTextures(1, &handle);
}

uint32_t Texture::Handle() const {
  if (!Window::IsOpen()) return 0;
  if (handle && window == Window::Number()) return handle;
  window = Window::Number();
  glGenTextures(1, &handle);
  glBindTexture(GL_TEXTURE_2D, handle);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
               pixels ? pixels().data() : nullptr);
  Smooth(GL_TEXTURE_2D);
  return handle;
}

const PicturePages::Place* Texture::OnPage() const {
  if (PicturePages::Holds(place)) return &place;
  place = PicturePages::Bring(pixels, {width, height});
  return place.filling > 0 ? &place : nullptr;
}

int Texture::Layer() const {
  if (Window::IsOpen()) Glyphs().Bring(layer);
  return layer;
}

uint32_t Texture::GlyphsHandle() { return Glyphs().Handle(); }

void Texture::Update(int x, int y, int partWidth, int partHeight, const void* part) {
  if (!Window::IsOpen() || !Glyphs().Has(layer)) return;
  glBindTexture(GL_TEXTURE_2D_ARRAY, Glyphs().Handle());
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, x, y, layer, partWidth, partHeight, 1, GL_RED, GL_UNSIGNED_BYTE, part);
}

}  // namespace engine
