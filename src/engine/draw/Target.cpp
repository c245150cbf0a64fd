#include "engine/draw/Target.h"

#include <epoxy/gl.h>

#include <algorithm>

#include "engine/data/Numbers.h"
#include "engine/draw/Batch.h"
#include "engine/draw/Window.h"
#include "engine/world/Screen.h"

namespace engine {
Target::Target(const Sprite& picture, const Color& background) {
  Batch::Flush();
  if (!Window::IsOpen()) return;
  glGenFramebuffers(1, &frame);
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture.texture->Handle(), 0);
  const int width = picture.texture->Width(), height = picture.texture->Height();
  Batch::SetArea({0, 0, width, height});
  glDisable(GL_SCISSOR_TEST);
  glClearColor(background.r * background.a, background.g * background.a, background.b * background.a, background.a);
  glClear(GL_COLOR_BUFFER_BIT);
  glEnable(GL_SCISSOR_TEST);
}

Target::~Target() {
  Batch::Flush();
  if (!frame) return;
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  glDeleteFramebuffers(1, &frame);
  Batch::SetArea(Screen::InWindow());
}

void Target::Fit(std::shared_ptr<Sprite>& picture, Vec2 size, float sharpness) {
  const float scale = static_cast<float>(Screen::InWindow().width) / Screen::kWidth * sharpness;
  const auto scaled = [scale](float pixels) { return std::max(RoundToInt(pixels * scale), 1); };
  const int width = scaled(size.x), height = scaled(size.y);
  if (picture && picture->texture->Width() == width && picture->texture->Height() == height) return;
  if (!picture) picture = std::make_shared<Sprite>();
  picture->texture = std::make_shared<Texture>(width, height, Texture::Kind::Color);
  picture->size = size;
  picture->uvLow = {0, 1};  // drawn from the bottom up
  picture->uvHigh = {1, 0};
}

std::shared_ptr<Sprite> Target::CopyOf(const Sprite& picture) {
  auto copy = std::make_shared<Sprite>(picture);
  const int width = picture.texture->Width(), height = picture.texture->Height();
  copy->texture = std::make_shared<Texture>(width, height, Texture::Kind::Color);
  if (!Window::IsOpen()) return copy;
  GLuint frame;
  glGenFramebuffers(1, &frame);
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture.texture->Handle(), 0);
  glBindTexture(GL_TEXTURE_2D, copy->texture->Handle());
  glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, width, height);
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  glDeleteFramebuffers(1, &frame);
  return copy;
}

}  // namespace engine
