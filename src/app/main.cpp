#include <cstdio>

#include "engine/draw/Batch.h"
#include "engine/draw/Window.h"

using namespace engine;

int main() {
  Window::Open("test", 1080, 1920);
  Batch::BeginFrame({0.2f, 0.4f, 0.3f, 1});
  Batch::Begin(glm::mat4(1));
  Batch::Add(*Sprites::White().texture, {{{-1, -1, 0}, {0, -1, 0}, {0, 0, 0}, {-1, 0, 0}}}, {1, 0, 0, 1});
  float x = -1, y = 0.8f;
  for (const char* name : {"ui/panel", "ui/button-gold", "ui/castle", "ui/island", "ui/grass", "ui/bar", "ui/bar-fill", "ui/ribbon", "ui/badge", "emoji/bat", "emoji/man-mage", "icon/fireball", "ui/tile","ui/rarity-epic","ui/glow","ui/shadow"}) {
    const Sprite* s = Sprites::Find(name);
    if (!s) { std::printf("no %s\n", name); continue; }
    const Vec2 size = s->size * (s->high - s->low) / Vec2(540, 960);
    if (x + size.x > 1) { x = -1; y -= 0.3f; }
    Batch::Add(*s->texture, {{{x, y - size.y, 0}, {x + size.x, y - size.y, 0}, {x + size.x, y, 0}, {x, y, 0}}, s->uvLow, s->uvHigh}, {});
    x += size.x + 0.02f;
  }
  Batch::Flush();
  Batch::SavePicture("/tmp/w/out.png");
  std::printf("%d calls\n", Batch::DrawCalls());
  Window::Close();
}
