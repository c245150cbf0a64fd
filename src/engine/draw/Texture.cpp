#include "engine/draw/Texture.h"

#include <epoxy/gl.h>

#include "engine/core/Error.h"
#include "engine/draw/Window.h"

namespace engine {
namespace {

GLenum FormatOf(Texture::Kind kind) { return kind == Texture::Kind::Color ? GL_RGBA : GL_RED; }

}  // namespace

Texture::Texture(int width, int height, Kind kind, Pixels pixels, bool smallerVersions)
    : width(width), height(height), kind(kind), pixels(std::move(pixels)), smallerVersions(smallerVersions) {}

bool Texture::IsOnCard() const { return handle && Window::IsOpen() && window == Window::Number(); }

uint32_t Texture::Handle() const {
  if (IsOnCard()) return handle;
  if (!Window::IsOpen()) return 0;
  window = Window::Number();
  const std::string bytes = pixels ? pixels() : "";
  const size_t size = static_cast<size_t>(width) * static_cast<size_t>(height) * (kind == Kind::Color ? 4 : 1);
  if (pixels && bytes.size() != size) throw Error("a texture's pixels are missing: build the game anew");
  glGenTextures(1, &handle);
  glBindTexture(GL_TEXTURE_2D, handle);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexImage2D(GL_TEXTURE_2D, 0, kind == Kind::Color ? GL_RGBA8 : GL_R8, width, height, 0, FormatOf(kind),
               GL_UNSIGNED_BYTE, pixels ? bytes.data() : nullptr);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 3);  // in smaller ones the pictures of a page would mix
  if (smallerVersions) glGenerateMipmap(GL_TEXTURE_2D);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, smallerVersions ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  return handle;
}

Texture::~Texture() {
  if (IsOnCard()) glDeleteTextures(1, &handle);
}

void Texture::Update(int x, int y, int partWidth, int partHeight, const void* part) {
  if (!IsOnCard()) return;
  glBindTexture(GL_TEXTURE_2D, handle);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, partWidth, partHeight, FormatOf(kind), GL_UNSIGNED_BYTE, part);
}

}  // namespace engine
