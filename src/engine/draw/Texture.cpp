#include "engine/draw/Texture.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/core/Error.h"
#include "engine/draw/Window.h"

namespace engine {
namespace {

void Smooth(GLenum target, bool hasVersions) {
  glTexParameteri(target, GL_TEXTURE_MIN_FILTER, hasVersions ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
  glTexParameteri(target, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(target, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(target, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

// All pages of one kind.
class Pages {
 public:
  explicit Pages(Texture::Kind kind) : isColor(kind == Texture::Kind::Color) {}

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
  void BringNext() {
    const auto next = std::ranges::find_if(layers, [](const Layer& each) { return each.pixels && !each.isThere; });
    if (next != layers.end()) Bring(static_cast<int>(next - layers.begin()));
  }
  GLuint Handle() const { return IsOpen() ? handle : 0; }
  GLenum Format() const { return isColor ? GL_RGBA : GL_RED; }

 private:
  struct Layer {
    const Texture::Pixels* pixels = nullptr;
    bool isThere = false;  // on the graphics card
  };
  Layer& At(int layer) { return layers[static_cast<size_t>(layer)]; }
  bool IsOpen() const { return room >= layers.size() && window == Window::Number(); }

  // What was there and has to move is brought anew.
  void Open() {
    const bool isSameWindow = window == Window::Number();
    if (isSameWindow) glDeleteTextures(1, &handle);
    window = Window::Number();
    room = layers.size();
    glGenTextures(1, &handle);
    glBindTexture(GL_TEXTURE_2D_ARRAY, handle);
    glTexStorage3D(GL_TEXTURE_2D_ARRAY, isColor ? Texture::kVersions : 1, isColor ? GL_RGBA8 : GL_R8, Texture::kPage,
                   Texture::kPage, static_cast<GLsizei>(room));
    Smooth(GL_TEXTURE_2D_ARRAY, isColor);
    for (size_t i = 0; i < layers.size(); i++) {
      if (std::exchange(layers[i].isThere, false) && isSameWindow) Store(static_cast<int>(i));
    }
  }

  void Store(int layer) {
    At(layer).isThere = true;
    std::string_view bytes = (*At(layer).pixels)();
    glBindTexture(GL_TEXTURE_2D_ARRAY, handle);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    for (int version = 0; version < (isColor ? Texture::kVersions : 1); version++) {
      const int side = Texture::kPage >> version;
      const size_t size = static_cast<size_t>(side) * static_cast<size_t>(side) * (isColor ? 4 : 1);
      if (bytes.size() < size) throw Error("a page of pictures is too short: build the game anew");
      glTexSubImage3D(GL_TEXTURE_2D_ARRAY, version, 0, 0, layer, side, side, 1, Format(), GL_UNSIGNED_BYTE,
                      bytes.data());
      bytes.remove_prefix(size);
    }
  }

  bool isColor;
  std::vector<Layer> layers;
  GLuint handle = 0;
  size_t room = 0;
  int window = 0;  // in which the handle is known
};

Pages& PagesOf(Texture::Kind kind) {
  static auto *colors = new Pages(Texture::Kind::Color), *distances = new Pages(Texture::Kind::Distance);
  return kind == Texture::Kind::Color ? *colors : *distances;
}

}  // namespace

Texture::Texture(int width, int height, Pixels pixels) : width(width), height(height), pixels(std::move(pixels)) {}

Texture::Texture(Kind kind, Pixels given)
    : width(kPage), height(kPage), kind(kind), pixels(std::move(given)), layer(PagesOf(kind).Add(pixels)) {}

Texture::~Texture() {
  if (layer >= 0) PagesOf(kind).Remove(layer);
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
  Smooth(GL_TEXTURE_2D, false);
  return handle;
}

int Texture::Layer() const {
  if (layer >= 0 && Window::IsOpen()) PagesOf(kind).Bring(layer);
  return layer;
}

uint32_t Texture::PagesHandle(Kind kind) { return PagesOf(kind).Handle(); }

void Texture::PrepareNextPage() { PagesOf(Kind::Color).BringNext(); }

void Texture::Update(int x, int y, int partWidth, int partHeight, const void* part) {
  const Pages& pages = PagesOf(kind);
  if (!Window::IsOpen() || !pages.Has(layer)) return;
  glBindTexture(GL_TEXTURE_2D_ARRAY, pages.Handle());
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, x, y, layer, partWidth, partHeight, 1, pages.Format(), GL_UNSIGNED_BYTE,
                  part);
}

}  // namespace engine
