/*
 * Draws a figure or thing from one main sprite, with feet, sleeves and parts around it, or instead
 * as a pair of held things or an area of tiles. LookNow joins the object's transform, the pose,
 * the material and the light into one Look, which Draw hands to the methods for the single pieces.
 * Nearly all of them end in Put, which sends one sprite through a Frame to the batch. DrawShadow
 * stands apart: it starts from the place on the ground, so that jumps don't lift the shadow. The
 * scene's light is shared by all pictures.
 */
#include "engine/world/Picture.h"

#include <glm/glm.hpp>
#include <numbers>

#include "engine/core/SceneObject.h"
#include "engine/core/Static.h"
#include "engine/draw/Sprite.h"

namespace engine {

COMPONENT(Picture);

namespace {

Static<SceneLight> sceneLight;

// Where a drawing lies: a place and its two directions, as long as a ground unit is there.
struct Frame {
  Vec2 place{0}, x{1, 0}, y{0, 1};

  Vec2 At(Vec2 point) const { return place + x * point.x + y * point.y; }
  // Each step counts in the frame made by the steps before it, so their order matters: after
  // scaling by 2, a move by 1 goes 2 units; before it, only 1.
  Frame Moved(Vec2 by) const { return {At(by), x, y}; }
  Frame Scaled(Vec2 by) const { return {place, x * by.x, y * by.y}; }
  Frame Turned(float degrees) const {  // clockwise
    if (degrees == 0) return *this;
    const float c = std::cos(glm::radians(degrees)), s = std::sin(glm::radians(degrees));
    return {place, x * c - y * s, x * s + y * c};
  }
};

constexpr float kShadowHeight = 0.42f;  // height of a shadow as a part of its width

// As parts of the creature's size.
constexpr float kFoot = 0.31f, kFootPlace = 0.18f, kSleeve = 0.25f, kArm = 0.229f;
constexpr Vec2 kShoulder{0.261f, 0.5f};

// The longer side of the whole picture gets the size, and the pivot, a part of the whole from 0 to
// 1, lands on the frame's place. A picture of 200 x 100 with size 2 measures 2 x 1; with its pivot
// at 0.5 it begins at (-1, -0.5), if nothing of it is trimmed. The trimmed rim only shrinks the
// quad and moves nothing.
void Put(const Sprite& sprite, const Frame& frame, float size, Vec2 pivot, const Color& tint, const Effect& effect) {
  const Vec2 whole = sprite.size / std::max(sprite.size.x, sprite.size.y) * size;
  const Vec2 low = (sprite.low - pivot) * whole, high = (sprite.high - pivot) * whole;
  const auto at = [&](float x, float y) { return Vec3(frame.At({x, y}), 0); };
  Batch::Add(
      *sprite.texture,
      Quad(at(low.x, low.y), at(high.x, low.y), at(high.x, high.y), at(low.x, high.y), sprite.uvLow, sprite.uvHigh),
      tint, effect);
}

void DrawParts(const Picture& picture, const Frame& frame, Level level, const Color& tint, const Effect& effect) {
  const Picture::Pose& pose = picture.pose;
  for (const Part& part : picture.parts) {
    const Sprite* sprite = part.level == level ? Sprites::Find(part.picture.Path()) : nullptr;
    if (!sprite) continue;
    // Swings between -1 and 1 once in part.seconds; sway, hover, swing and growth share it, so
    // they stay in step.
    const float wave = std::sin(pose.seconds / part.seconds * 2 * std::numbers::pi_v<float>);
    Frame around = frame;
    // Moving to the middle, turning and moving back lets the part circle around the figure's
    // middle instead of its feet.
    if (part.orbit != 0) around = around.Moved(pose.middle).Turned(part.orbit * pose.seconds).Moved(-pose.middle);
    if (part.isLoose) around = around.Moved(pose.loose);
    for (const float side : {1.0f, -1.0f}) {
      if (side < 0 && !part.isMirrored) break;
      // The mirroring comes before the move, so the second copy gets its place, sway and turns
      // mirrored as well. isFlipped below comes last and mirrors only the picture about its own
      // pivot.
      const Frame place = around.Scaled({side, 1})
                              .Moved(part.at + Vec2(part.sway, part.hover) * wave)
                              .Turned(part.turn + part.swing * wave + part.spin * pose.seconds);
      Put(*sprite, part.isFlipped ? place.Scaled({-1, 1}) : place, part.size * (1 + part.grow * wave), part.pivot,
          tint * part.color, effect);
    }
  }
}

}  // namespace

SceneLight& GetSceneLight() { return *sceneLight; }

Color Lit(const Color& color) {
  const SceneLight& light = *sceneLight;
  const auto part = [&](float own, float lamp, float ambient) {
    // The limit applies to the light, not to the result: a lamp of 0.8 at strength 1.5 with 0.3
    // around it gives 1.5, and a colour of 0.5 becomes 0.75. Alpha isn't lit.
    return own * std::min(lamp * light.strength + ambient, 2.0f);
  };
  return {part(color.r, light.light.r, light.ambient.r), part(color.g, light.light.g, light.ambient.g),
          part(color.b, light.light.b, light.ambient.b), color.a};
}

// An object that looks straight up or down has a forward with no direction on the ground, so the
// lower side of its picture counts as its front. The result isn't brought to length 1.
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
  // The side of the drawing that is its front counts in quarter turns, so an object whose front
  // already points that way gets an angle of 0.
  return std::atan2(way.y, way.x) - static_cast<float>(front) * kQuarter;
}

// Made once for each Draw and not kept: it refers to the sprite instead of holding it.
struct Picture::Look {
  Frame whole, body;  // the body leans and hops over the feet of the whole
  const Sprite& sprite;
  Color tint;
  Effect effect;
  float side;     // -1: mirrored
  float forward;  // where his front is in the drawing: -1 left
};

// Hands are drawn in front of their owner, and what they hold in front of them.
float Picture::Depth() const {
  constexpr float kCloser = 0.02f;
  return Renderer::Depth() - (hand == Hand::None ? 0 : hand == Hand::Both ? 2 * kCloser : kCloser);
}

Picture::Look Picture::LookNow() const {
  const SceneObject& object = Object();
  Frame whole;
  bool isMirrored = isFlipped;
  if (stance == Stance::Lying) {
    // LyingAngle gives radians counter-clockwise, while Turned takes degrees clockwise.
    whole = whole.Turned(-glm::degrees(LyingAngle(object, front)));
  } else if (stance == Stance::Free) {
    whole = {Vec2(0), Vec2(object.Right()), Vec2(object.Up())};
  } else if (front == Side::Right || front == Side::Left) {
    // A standing picture is never turned, only mirrored when its object faces the other side.
    // Within 0.05 of straight towards or away from the viewer it stays as drawn.
    const float way = FrontOf(object).x;
    if (front == Side::Right ? way < -0.05f : way > 0.05f) isMirrored = !isMirrored;
  }
  // Poses are written for a figure that looks right. For a drawing that looks left, `forward`
  // reverses their sideways moves and turns; `side` then mirrors everything together.
  const float side = isMirrored ? -1.0f : 1.0f, forward = front == Side::Left ? -1.0f : 1.0f;
  whole.place = Vec2(Shown(object.Position()));
  // Only the amount of the scale counts, so a negative one doesn't mirror the picture.
  whole = whole.Scaled(glm::abs(Vec2(object.WorldScale())) * Vec2(side, 1));
  if (pose.jump != 0 || pose.spin != 0 || pose.grow != 1) {
    const Vec2 middle = pose.middle * Vec2(forward, 1);
    // Spin and growth work around the middle of the figure, hence the way there and back. They
    // change the whole, so the feet and the body, which is derived from it next, follow.
    whole = whole.Moved(middle + Vec2(0, pose.jump)).Turned(pose.spin * forward).Scaled(Vec2(pose.grow)).Moved(-middle);
  }
  const Frame body = whole.Moved(pose.offset * Vec2(forward, 1)).Turned(pose.lean * forward).Scaled(pose.scale);

  Material::Drawing material = MaterialDrawing();
  material.effect.flash = std::max(material.effect.flash, pose.flash);
  material.effect.light = light;
  // A picture that can't be found shows as a white area instead of vanishing.
  const Sprite* sprite = Sprites::Find((material.picture ? *material.picture : picture).Path());
  const Color tint = (isLit ? Lit(color) : color) * material.tint * Color{1, 1, 1, pose.alpha};
  return {whole, body, sprite ? *sprite : Sprites::White(), tint, material.effect, side, forward};
}

void Picture::DrawShadow() {
  if (IsLying() || (shadow == 0 && parts.IsEmpty())) return;
  const Vec2 scale = glm::abs(Vec2(Object().WorldScale())), foot = Vec2(Object().Position());
  if (!MayBeSeen(Vec3(foot, 0), std::max(shadow, size) * scale.x)) return;
  // Measured in sizes of the figure: one size above the ground halves the shadow through 1 / (1 +
  // 1). A body that sinks counts as 0, so the shadow doesn't grow.
  const float height = std::max(0.0f, pose.offset.y + pose.jump) / size;
  // Only the alpha of the picture is taken over: the shadow fades with its owner but keeps its own
  // colours.
  const Color tint{1, 1, 1, color.a * pose.alpha};
  if (const Sprite* soft = shadow > 0 ? Sprites::Find("ui/shadow") : nullptr) {
    Put(*soft, Frame{foot}.Scaled(scale * Vec2(1, kShadowHeight) / (1 + height)), shadow, Vec2(0.5f), tint, {});
  }
  if (!parts.IsEmpty()) DrawParts(*this, Frame{foot}.Scaled(scale), Level::Ground, tint, {});
}

void Picture::DrawFeet(const Look& look) const {
  const Sprite* sprite = Sprites::Find(feet.Path());
  if (!sprite) return;
  const float wide = sprite->high.x - sprite->low.x;  // large feet need more room
  for (int i = 0; i < 2; i++) {
    const Foot& foot = pose.feet[i];
    // With a line of 0, size 1 and a sprite that fills its whole width, each foot stands 0.18 from
    // the middle; a line of 1 puts both on it.
    const float apart = kFootPlace * size * wide * (1 - foot.line);
    // The frame is mirrored already, so multiplying by the side again makes the offset count in
    // unmirrored directions.
    const Vec2 place = Vec2(i == 0 ? -apart : apart, 0) + foot.offset * Vec2(look.side, 1);
    const float lit = 1 - foot.shade;
    Put(*sprite, look.whole.Moved(place).Turned(foot.turn * look.forward), size * kFoot, {0.5f, 0.33f},
        look.tint * Color{lit, lit, lit}, look.effect);
  }
}

void Picture::DrawSleeves(const Look& look) const {
  const Sprite* sprite = Sprites::Find(sleeves.Path());
  if (!sprite) return;
  for (int i = 0; i < 2; i++) {
    const Vec2 shoulder = kShoulder * Vec2(i == 0 ? -size : size, size), way = pose.hands[i] - shoulder;
    // The sleeve hangs down from its pivot at the shoulder; this angle turns its lower end towards
    // the hand.
    const Frame arm = look.body.Moved(shoulder).Turned(glm::degrees(std::atan2(-way.x, -way.y)));
    // The drawn arm is 0.229 of the size long and is stretched to reach the hand: at size 1, a
    // hand 0.458 away doubles it.
    Put(*sprite, arm.Scaled({1, glm::length(way) / (kArm * size)}), size * kSleeve, {0.5f, 0.67f}, look.tint,
        look.effect);
  }
}

void Picture::DrawHeld(const Look& look) const {
  for (int i = 0; i < 2; i++) {
    // The first place belongs to the left hand and the second to the right one, so a single hand
    // skips the other's, and Both skips none.
    if (hand == (i == 0 ? Hand::Right : Hand::Left)) continue;
    // The first copy is mirrored before it is turned, so both tilt in opposite directions.
    const Frame place = look.body.Moved(pose.hands[i]).Scaled({i == 0 ? -1 : 1, 1}).Turned(turn + pose.hold);
    Put(look.sprite, place, size, pivot, look.tint, look.effect);
  }
}

void Picture::DrawTiles(const Look& look) const {
  const Sprite& sprite = look.sprite;
  const Vec2 scale = glm::abs(Vec2(Object().WorldScale()));  // the object's scale stretches the area, not its tiles
  // The frame multiplies by the scale again, so it is divided out here: a size of 2 at scale 4
  // makes steps of 0.5, which show as 2.
  const Vec2 step = sprite.size / std::max(sprite.size.x, sprite.size.y) * size / scale;
  const IVec2 count = CountTiles(tiles - Vec2(0.01f), step);
  // Without its outermost pixels, which mix with what is beside it in the texture and would show as seams.
  const Vec2 edge = Vec2(2) / Vec2(sprite.texture->Width(), sprite.texture->Height());
  const Vec2 uvLow = sprite.uvLow + edge, uvHigh = sprite.uvHigh - edge, half = tiles / 2.0f;
  for (int y = 0; y < count.y; y++) {
    for (int x = 0; x < count.x; x++) {
      // The last tile of a row or column is cut at the edge of the area, and its texture with it
      // in the same proportion: with a quarter of a step left, a quarter of the texture is used.
      // Otherwise it would be squeezed.
      const Vec2 low = Vec2(x, y) * step - half, high = glm::min(low + step, half);
      const Vec2 uvSize = (uvHigh - uvLow) * (high - low) / step;
      const auto at = [&](float px, float py) { return Vec3(look.whole.At({px, py}), 0); };
      Batch::Add(*sprite.texture,
                 Quad(at(low.x, low.y), at(high.x, low.y), at(high.x, high.y), at(low.x, high.y),
                      {uvLow.x, uvHigh.y - uvSize.y}, {uvLow.x + uvSize.x, uvHigh.y}),
                 look.tint, look.effect);
    }
  }
}

void Picture::Draw() {
  const Vec2 scale = glm::abs(Vec2(Object().WorldScale()));
  // A generous circle around the object: one and a half sizes, plus what an unusual pivot and the
  // pose's offset may add. The figure must not vanish while a part of it is still in sight.
  const float reach = tiles == Vec2(0) ? size * 1.5f + glm::length(pivot - Vec2(0.5f)) * size + glm::length(pose.offset)
                                       : glm::length(tiles);
  if (!MayBeSeen(Shown(Object().Position()), reach * std::max(scale.x, scale.y))) return;

  const Look look = LookNow();
  if (tiles != Vec2(0)) return DrawTiles(look);
  if (hand != Hand::None) return DrawHeld(look);
  // The order is what covers what, from back to front: parts behind, feet, sleeves, the body, then
  // parts before it. Tiles and held things have returned by now and get none of these.
  DrawParts(*this, look.body, Level::Behind, look.tint, look.effect);
  if (feet.IsValid()) DrawFeet(look);
  if (sleeves.IsValid()) DrawSleeves(look);
  Put(look.sprite, look.body, size, pivot, look.tint, look.effect);
  DrawParts(*this, look.body, Level::Before, look.tint, look.effect);
}

}  // namespace engine
