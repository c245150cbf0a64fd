/*
 * Draws a line as a strip of sprites, one quad for each pair of neighbouring points. Draw gathers
 * what is needed: it turns the stored points into places on the screen and asks for the sprite and
 * the material. DrawStrip knows nothing of the component; it works out corners that neighbouring
 * quads share and hands them to the batch.
 */
#include "engine/world/LineRenderer.h"

#include <glm/glm.hpp>

#include "engine/core/SceneObject.h"
#include "engine/draw/Sprite.h"

namespace engine {

COMPONENT(LineRenderer);

void LineRenderer::SetPoint(int index, Vec3 point) {
  if (index < 0 || index >= Count()) throw Error("a line of " + std::to_string(Count()) + " points has no such one");
  points[static_cast<size_t>(index)] = point;
}

void LineRenderer::Draw() {
  if (points.size() < 2) return;
  const Sprite* found = Sprites::Find(picture.Path());
  Material::Drawing material = MaterialDrawing();
  material.effect.light = light;
  const Vec3 origin = usesOwnSpace ? Object().Position() : Vec3(0);
  const Vec3 scale = usesOwnSpace ? Object().WorldScale() : Vec3(1);
  // One list serves every line that is drawn, so it has to be emptied first, or the last line's
  // points would be joined to these.
  static FreeListVector<Vec2> places;
  places.clear();
  for (const Vec3& point : points) places.push_back(Vec2(Shown(origin + point * scale)));
  DrawStrip(found ? *found : Sprites::White(), places, width, isClosed, color * material.tint, material.effect);
}

void DrawStrip(const Sprite& sprite, std::span<const Vec2> places, float width, bool isClosed, const Color& color,
               const Effect& effect) {
  const size_t count = places.size();
  // After the last point comes the first. An open line has no such piece, so sideAt replaces this
  // way at both ends.
  const auto wayFrom = [&](size_t i) { return Normalized(places[(i + 1) % count] - places[i]); };
  // Neighbouring pieces meet in the middle of their angle, unless the line turns back: each has its own end there.
  const auto sideAt = [&](size_t i, Vec2 piece) {
    Vec2 next = wayFrom(i), last = wayFrom((i + count - 1) % count);
    if (!isClosed && (i == 0 || i + 1 == count)) last = next = piece;
    if (glm::dot(last, next) < 0) last = next = piece;
    const Vec2 way = Normalized(last + next);
    // Half the width divided by the cosine of half the bend keeps the strip equally wide in a
    // corner: at a right angle a width of 1 gives 0.5 / 0.71 = 0.71. The floor of 0.5 limits the
    // side to one whole width.
    return Vec2(-way.y, way.x) * (width / 2 / std::max(glm::dot(way, last), 0.5f));
  };
  // Without its outermost pixels, which would show as seams between the pieces.
  const Vec2 edge{2.0f / static_cast<float>(sprite.texture->Width()), 0};
  // A closed line takes one more round, in which i equals count and wraps to the first point:
  // three points give the pieces 0-1, 1-2 and 2-0.
  for (size_t i = 1; i < count + (isClosed ? 1 : 0); i++) {
    const Vec2 from = places[i - 1], to = places[i % count];
    if (!MayBeSeen(Vec3(from + to, 0) / 2.0f, glm::distance(from, to) / 2 + width)) continue;
    const Vec2 way = wayFrom(i - 1), fromSide = sideAt(i - 1, way), toSide = sideAt(i % count, way);
    Batch::Add(*sprite.texture,
               Quad(Vec3(from - fromSide, 0), Vec3(to - toSide, 0), Vec3(to + toSide, 0), Vec3(from + fromSide, 0),
                    sprite.uvLow + edge, sprite.uvHigh - edge),
               color, effect);
  }
}

}  // namespace engine
