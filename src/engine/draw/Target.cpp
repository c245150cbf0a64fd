#include "engine/draw/Target.h"

#include <epoxy/gl.h>

#include <algorithm>

#include "engine/data/Numbers.h"
#include "engine/draw/Batch.h"
#include "engine/draw/Window.h"
#include "engine/world/Screen.h"

namespace engine {
namespace {

uint32_t current = 0;  // 0: the screen

void DrawOver(const Sprite& picture, Vec2 shift, float alpha) {
  // Moved in the texture, which goes on beyond its edges.
  const Vec2 move = shift / 2.0f * (picture.uvHigh - picture.uvLow) * Vec2(-1, 1);
  Batch::Add(*picture.texture,
             {{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}, picture.uvLow + move, picture.uvHigh + move},
             {1, 1, 1, alpha});
}

}  // namespace

Target::Target(const Sprite& picture, const Color& background)
    : outerFrame(current), aside(Batch::SetAside(nullptr)), outer(Batch::Now()) {
  Batch::Flush();
  Batch::SetClip({});
  if (!Window::IsOpen()) return;
  glGenFramebuffers(1, &frame);
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture.texture->Handle(), 0);
  current = frame;
  const int width = picture.texture->Width(), height = picture.texture->Height();
  Batch::SetArea({0, 0, width, height});
  glDisable(GL_SCISSOR_TEST);
  glClearColor(background.r * background.a, background.g * background.a, background.b * background.a, background.a);
  glClear(GL_COLOR_BUFFER_BIT);
  glEnable(GL_SCISSOR_TEST);
}

Target::~Target() {
  Batch::Flush();
  Batch::Begin(outer.toClip);
  Batch::SetClip(outer.clip);
  Batch::SetAside(aside);
  if (!frame) return;
  glBindFramebuffer(GL_FRAMEBUFFER, current = outerFrame);
  glDeleteFramebuffers(1, &frame);
  Batch::SetArea(outer.area);
}

void Target::Fit(std::shared_ptr<Sprite>& picture, Vec2 size, float sharpness) {
  const float scale = static_cast<float>(Screen::InWindow().width) / Screen::kWidth * sharpness;
  const auto scaled = [scale](float pixels) { return std::max(RoundToInt(pixels * scale), 1); };
  const int width = scaled(size.x), height = scaled(size.y);
  if (picture && picture->texture->Width() == width && picture->texture->Height() == height) return;
  if (!picture) picture = std::make_shared<Sprite>();
  picture->texture = std::make_shared<Texture>(width, height);
  picture->size = size;
  picture->uvLow = {0, 1};  // drawn from the bottom up
  picture->uvHigh = {1, 0};
}

std::shared_ptr<Sprite> Target::BlurredScreen() {
  std::shared_ptr<Sprite> half, picture, other;
  Fit(half, Screen::Size(), 0.5f);
  Fit(picture, Screen::Size(), 0.25f);
  Fit(other, Screen::Size(), 0.25f);
  if (!Window::IsOpen()) return picture;
  {
    const Target target(*half, {0, 0, 0, 1});
    const Screen::Area from = Screen::InWindow();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    glDisable(GL_SCISSOR_TEST);
    glBlitFramebuffer(from.x, from.y, from.x + from.width, from.y + from.height, 0, 0, half->texture->Width(),
                      half->texture->Height(), GL_COLOR_BUFFER_BIT, GL_LINEAR);
    glEnable(GL_SCISSOR_TEST);
  }
  {
    const Target target(*picture, {0, 0, 0, 1});
    Batch::Begin(glm::mat4(1));
    DrawOver(*half, Vec2(0), 1);
  }
  // Each time the mean of four that are moved apart, a little farther than before.
  for (int step = 0; step < 4; step++) {
    const Vec2 shift =
        (static_cast<float>(step) + 0.5f) * 2.0f / Vec2(picture->texture->Width(), picture->texture->Height());
    {
      const Target target(*other, {0, 0, 0, 1});
      Batch::Begin(glm::mat4(1));
      DrawOver(*picture, Vec2(0), 1);  // for what the moved ones leave free at the edges
      for (int i = 0; i < 4; i++) {
        DrawOver(*picture, shift * Vec2(i % 2 ? 1 : -1, i / 2 ? 1 : -1), 1 / static_cast<float>(i + 1));
      }
    }
    std::swap(picture, other);
  }
  return picture;
}

}  // namespace engine
