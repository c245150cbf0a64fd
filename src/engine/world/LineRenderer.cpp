#include "engine/world/LineRenderer.h"

#include <glm/glm.hpp>

#include "engine/core/SceneObject.h"
#include "engine/draw/Sprite.h"

namespace engine {

COMPONENT(LineRenderer);
COMPONENT(WorldText);

void LineRenderer::SetPoint(int index, Vec3 point) {
  if (index < 0 || index >= Count()) throw Error("a line of " + std::to_string(Count()) + " points has no such one");
  points[static_cast<size_t>(index)] = point;
}

void LineRenderer::Draw() {
  const Sprite* found = Sprites::Find(picture.Path());
  const Sprite& sprite = found ? *found : Sprites::White();
  const Material::Drawing material = MaterialDrawing();
  const Color tint = color * material.tint;
  const auto place = [this](const Vec3& point) { return Vec2(Shown(usesOwnSpace ? Object().ToWorld(point) : point)); };
  for (size_t i = 1; i < points.size(); i++) {
    const Vec2 from = place(points[i - 1]), to = place(points[i]);
    const Vec2 way = Normalized(to - from), side = Vec2(-way.y, way.x) * (width / 2);
    Batch::Add(*sprite.texture,
               Quad(Vec3(from - side, 0), Vec3(to - side, 0), Vec3(to + side, 0), Vec3(from + side, 0), sprite.uvLow,
                    sprite.uvHigh),
               tint, material.effect);
  }
}

void WorldText::Draw() {
  constexpr float kLaidOutSize = 100;  // glyphs are the same at every size
  if (text != laidOut) {
    TextStyle style;
    style.size = kLaidOutSize;
    style.wraps = false;
    style.look = TextLook::Named(look);
    layout = TextLayout(text, style, Vec2(0));
    laidOut = text;
  }
  const Vec3 origin = Shown(Object().Position());
  const float scale = size * std::abs(Object().WorldScale().x) / kLaidOutSize;
  layout.Draw([&](Vec2 point) { return origin + Vec3(point * scale, 0); }, 1, color);
}

}  // namespace engine
