#include "engine/world/Picture.h"

#include <glm/glm.hpp>

#include "engine/core/SceneObject.h"
#include "engine/core/Static.h"
#include "engine/draw/Sprite.h"

namespace engine {

COMPONENT(Picture);

namespace {

Static<SceneLight> sceneLight;

struct Axes {
  Vec2 x, y;  // of the drawing, one unit long on the ground
};

Axes Turned(float angle) { return {{std::cos(angle), std::sin(angle)}, {-std::sin(angle), std::cos(angle)}}; }

// As parts of the size of him who stands on them.
constexpr float kFoot = 0.31f, kFootPlace = 0.18f;

}  // namespace

SceneLight& GetSceneLight() { return *sceneLight; }

Color Lit(const Color& color) {
  const SceneLight& light = *sceneLight;
  const auto part = [&](float own, float lamp, float ambient) {
    return own * std::min(lamp * light.strength + ambient, 2.0f);
  };
  return {part(color.r, light.light.r, light.ambient.r), part(color.g, light.light.g, light.ambient.g),
          part(color.b, light.light.b, light.ambient.b), color.a};
}

Vec2 FrontOf(const SceneObject& object) {
  const Vec3 up = object.Up();
  if (std::abs(up.z) < 0.1f) {
    const Vec3 forward = object.Forward();
    if (std::abs(forward.z) > 0.9f) return -Vec2(up);
  }
  return Vec2(object.Forward());
}

float LyingAngle(const SceneObject& object, Side front) {
  constexpr float kQuarter = 1.5707963f;
  const Vec2 way = FrontOf(object);
  return std::atan2(way.y, way.x) - static_cast<float>(front) * kQuarter;
}

void Picture::DrawShadow() {
  const Sprite* soft = shadow > 0 ? Sprites::Find("ui/shadow") : nullptr;
  if (!soft) return;
  const Vec2 scale = Vec2(Object().WorldScale());
  const Vec2 half = Vec2(shadow, shadow * 0.42f) * glm::abs(scale) / 2.0f;
  const Vec2 foot = Vec2(Object().Position());
  if (!MayBeSeen(Vec3(foot, 0), half.x)) return;
  Batch::Add(*soft->texture,
             Quad(Vec3(foot - half, 0), Vec3(foot.x + half.x, foot.y - half.y, 0), Vec3(foot + half, 0),
                  Vec3(foot.x - half.x, foot.y + half.y, 0), soft->uvLow, soft->uvHigh),
             {1, 1, 1, color.a * pose.alpha});
}

void Picture::DrawFeet(Vec3 origin, Vec2 scale, float side, const Color& tint, const Effect& effect) const {
  const Sprite* sprite = Sprites::Find(feet.Path());
  if (!sprite) return;
  const Vec2 whole = sprite->size / std::max(sprite->size.x, sprite->size.y) * size * kFoot * scale;
  const Vec2 low = (sprite->low - Vec2(0.5f, 0.33f)) * whole, high = (sprite->high - Vec2(0.5f, 0.33f)) * whole;
  for (int i = 0; i < 2; i++) {
    const Foot& foot = pose.feet[i];
    const Vec2 place = Vec2((i == 0 ? -kFootPlace : kFootPlace) * size * side, 0) + foot.offset;
    const Axes axes = Turned(glm::radians(foot.turn));
    const Vec3 from = origin + Vec3(place * scale, 0);
    const auto at = [&](float x, float y) { return from + Vec3(axes.x * (x * side) + axes.y * y, 0); };
    Batch::Add(
        *sprite->texture,
        Quad(at(low.x, low.y), at(high.x, low.y), at(high.x, high.y), at(low.x, high.y), sprite->uvLow, sprite->uvHigh),
        tint, effect);
  }
}

void Picture::Draw() {
  const SceneObject& object = Object();
  const Vec3 scale = object.WorldScale();
  const Vec3 origin = Shown(object.Position());
  const Vec2 ground = Vec2(std::abs(scale.x), std::abs(scale.y));
  const float reach = tiles == Vec2(0) ? size * 1.5f + glm::length(pivot - Vec2(0.5f)) * size + glm::length(pose.offset)
                                       : glm::length(tiles);
  if (!MayBeSeen(origin, reach * std::max(ground.x, ground.y))) return;

  Material::Drawing material = MaterialDrawing();
  const AssetRef& name = material.picture ? *material.picture : picture;
  const Sprite* found = Sprites::Find(name.Path());
  const Sprite& sprite = found ? *found : Sprites::White();
  Axes axes{{1, 0}, {0, 1}};
  bool isMirrored = isFlipped;
  float ahead = 1;  // which side he looks to
  if (stance == Stance::Lying) {
    axes = Turned(LyingAngle(object, front));
  } else if (stance == Stance::Free) {
    axes = {Vec2(object.Right()), Vec2(object.Up())};
  } else if (front == Side::Right || front == Side::Left) {
    const bool isLeft = FrontOf(object).x < -0.05f, isRight = FrontOf(object).x > 0.05f;
    if (front == Side::Right ? isLeft : isRight) isMirrored = !isMirrored;
    ahead = isLeft || (front == Side::Left && !isRight) ? -1.0f : 1.0f;
  }
  if (const float turn = (pose.lean + pose.spin) * ahead; turn != 0) {
    const Axes lean = Turned(glm::radians(turn));
    axes = {axes.x * lean.x.x + axes.y * lean.x.y, axes.x * lean.y.x + axes.y * lean.y.y};
  }

  const Color tint = (isLit ? Lit(color) : color) * material.tint * Color{1, 1, 1, pose.alpha};
  material.effect.flash = std::max(material.effect.flash, pose.flash);
  material.effect.light = light;

  if (tiles != Vec2(0)) {
    const Vec2 half = tiles * ground / 2.0f, step = sprite.size / std::max(sprite.size.x, sprite.size.y) * size;
    const IVec2 count = CountTiles(half * 2.0f - Vec2(0.01f), step);
    // Without its outermost pixels, which mix with what is beside it in the texture and would show as seams.
    const Vec2 edge = Vec2(2.0f / static_cast<float>(sprite.texture->Width()));
    const Vec2 uvLow = sprite.uvLow + edge, uvHigh = sprite.uvHigh - edge;
    for (int y = 0; y < count.y; y++) {
      for (int x = 0; x < count.x; x++) {
        const Vec2 low = Vec2(x, y) * step - half, high = glm::min(low + step, half);
        const Vec2 part = (high - low) / step;
        const auto at = [&](float px, float py) { return origin + Vec3(axes.x * px + axes.y * py, 0); };
        const Vec2 uvSize = (uvHigh - uvLow) * part;
        Batch::Add(*sprite.texture,
                   Quad(at(low.x, low.y), at(high.x, low.y), at(high.x, high.y), at(low.x, high.y),
                        {uvLow.x, uvHigh.y - uvSize.y}, {uvLow.x + uvSize.x, uvHigh.y}),
                   tint, material.effect);
      }
    }
    return;
  }

  const Vec2 whole = sprite.size / std::max(sprite.size.x, sprite.size.y) * size * ground * pose.scale;
  const float side = isMirrored ? -1.0f : 1.0f;
  const Vec2 offset = pose.offset * ground * Vec2(ahead * side, 1);
  const Vec2 low = (sprite.low - pivot) * whole + offset, high = (sprite.high - pivot) * whole + offset;
  if (feet.IsValid()) DrawFeet(origin, ground, side, tint, material.effect);
  Vec3 middle = origin;  // where it stays when the picture spins
  if (pose.spin != 0) {
    const Vec2 half = (low + high) / 2.0f * Vec2(side, 1);
    middle += Vec3(half - axes.x * half.x - axes.y * half.y, 0);
  }
  const auto at = [&](float x, float y) { return middle + Vec3(axes.x * (x * side) + axes.y * y, 0); };
  Batch::Add(
      *sprite.texture,
      Quad(at(low.x, low.y), at(high.x, low.y), at(high.x, high.y), at(low.x, high.y), sprite.uvLow, sprite.uvHigh),
      tint, material.effect);
}

}  // namespace engine
