#include "engine/world/WorldText.h"

#include <cmath>
#include <utility>

#include "engine/core/SceneObject.h"
#include "engine/draw/Fading.h"

namespace engine {

COMPONENT(WorldText);

void WorldText::Draw() {
  constexpr float kLaidOutSize = 100;  // glyphs are the same at every size
  if (text != laidOut || look != laidOutLook) {
    TextStyle style;
    style.size = kLaidOutSize;
    style.wraps = false;
    style.look = TextLook::Named(look);
    layout = TextLayout(text, style, Vec2(0));
    laidOut = text;
    laidOutLook = look;
  }
  const Vec3 origin = Shown(Object().Position());
  const float scale = size * std::abs(Object().WorldScale().x) / kLaidOutSize;
  Color tint = color;
  const Fading fading(std::exchange(tint.a, 1));
  layout.Draw([&](Vec2 point) { return origin + Vec3(point * scale, 0); }, {.letters = tint});
}

}  // namespace engine
