#include "engine/draw/Target.h"

#include <epoxy/gl.h>

#include <algorithm>

#include "engine/draw/Batch.h"
#include "engine/draw/Window.h"
#include "engine/world/Screen.h"

namespace engine {
namespace {

struct Size {
  int width, height;
};

Size SizeOfScreen(float sharpness) {
  const Screen::Area area = Screen::InWindow();
  const auto scaled = [sharpness](int pixels) {
    return std::max(static_cast<int>(static_cast<float>(pixels) * sharpness), 1);
  };
  return {scaled(area.width), scaled(area.height)};
}

}  // namespace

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

std::shared_ptr<Sprite> Target::NewSprite(float sharpness) {
  const Size size = SizeOfScreen(sharpness);
  auto sprite = std::make_shared<Sprite>();
  sprite->texture = std::make_shared<Texture>(size.width, size.height, Texture::Kind::Color);
  sprite->size = Screen::Size();
  sprite->uvLow = {0, 1};  // drawn from the bottom up
  sprite->uvHigh = {1, 0};
  return sprite;
}

void Target::FitToScreen(std::shared_ptr<Sprite>& picture, float sharpness) {
  const Size size = SizeOfScreen(sharpness);
  if (picture && picture->texture->Width() == size.width && picture->texture->Height() == size.height) return;
  picture = NewSprite(sharpness);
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
