#include "menu/talents/TalentWays.h"

#include <algorithm>
#include <glm/glm.hpp>

#include "engine/core/Tweens.h"
#include "engine/draw/Sprite.h"

using engine::Color;
using engine::Vec2;

COMPONENT(TalentWays);

namespace {

constexpr float kSpeed = 1500;  // units a second
constexpr float kHead = 110;    // the size of the glow where light runs

float LengthOf(const TalentWays::Way& way) {
  float sum = 0;
  for (size_t i = 1; i < way.size(); i++) sum += glm::distance(way[i - 1], way[i]);
  return sum;
}

void DrawBox(const engine::Graphic::Frame& frame, const engine::Sprite& sprite, Vec2 low, Vec2 high, const Color& color,
             float light = 0) {
  const engine::Quad quad(frame.At(low), frame.At({high.x, low.y}), frame.At(high), frame.At({low.x, high.y}),
                          sprite.uvLow, sprite.uvHigh);
  engine::Effect effect;
  effect.light = light;
  engine::Batch::Add(*sprite.texture, quad, frame.Tint(color), effect);
}

}  // namespace

void TalentWays::Clear() {
  engine::Tweens::Kill(this);
  all.clear(), lit.clear(), running.clear();
}

void TalentWays::Add(const Way& way, bool isLit) {
  all.push_back(way);
  if (isLit) lit.push_back(way);
}

engine::Tween TalentWays::Run(const Way& way) {
  const size_t index = running.size();
  const float length = LengthOf(way);
  running.push_back({way, 0});
  return engine::Tweens::To(
             this, [this, index] { return running[index].length; },
             [this, index](float value) { running[index].length = value; }, length, length / kSpeed)
      .Eased(engine::Ease::Linear)
      .Unscaled();
}

// Draws a way, whose parts are all upright or level.
void TalentWays::Stroke(const Frame& frame, const Way& way, float strokeWidth, const Color& stroke,
                        float length) const {
  const engine::Sprite* round = engine::Sprites::Find("ui/disc");
  if (!round) return;
  const Vec2 half(strokeWidth / 2);
  for (size_t i = 1; i < way.size() && length > 0; i++) {
    const float whole = glm::distance(way[i - 1], way[i]);
    if (whole == 0) continue;
    const Vec2 from = way[i - 1], to = glm::mix(from, way[i], std::min(length / whole, 1.0f));
    length -= whole;
    const Vec2 side = from.x == to.x ? Vec2(half.x, 0) : Vec2(0, half.y);
    DrawBox(frame, engine::Sprites::White(), glm::min(from, to) - side, glm::max(from, to) + side, stroke);
    if (i > 1) DrawBox(frame, *round, from - half, from + half, stroke);
  }
}

void TalentWays::Draw(const Frame& frame) {
  for (const Way& way : all) Stroke(frame, way, width + 2 * rimWidth, rimColor);
  for (const Way& way : all) Stroke(frame, way, width, color);
  for (const Way& way : lit) Stroke(frame, way, width, litColor);
  const engine::Sprite* glow = engine::Sprites::Find("ui/glow");
  for (const Running& each : running) {
    Stroke(frame, each.way, width, litColor, each.length);
    float left = each.length;
    for (size_t i = 1; i < each.way.size() && glow; i++) {
      const float whole = glm::distance(each.way[i - 1], each.way[i]);
      if (left < whole) {
        const Vec2 head = glm::mix(each.way[i - 1], each.way[i], left / whole);
        DrawBox(frame, *glow, head - Vec2(kHead / 2), head + Vec2(kHead / 2), {1, 0.95f, 0.7f, 1}, 1);
        break;
      }
      left -= whole;
    }
  }
}
