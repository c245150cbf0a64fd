#include "engine/ui/Graphic.h"

#include "engine/core/Tweens.h"
#include "engine/ui/Group.h"

namespace engine {

Rect& Graphic::GetRect() const {
  Rect* rect = Get<Rect>();
  if (!rect) throw Error("'" + Object().Name() + "' has no rectangle");
  return *rect;
}

Tween Fade(Graphic* graphic, float alpha, float seconds) {
  return Tweens::To(
      graphic, [graphic] { return graphic->color.a; }, [graphic](float v) { graphic->color.a = v; }, alpha, seconds);
}

Tween Tint(Graphic* graphic, const Color& color, float seconds) {
  return Tweens::To(
      graphic, [graphic] { return graphic->color; }, [graphic](Color v) { graphic->color = v; }, color, seconds);
}

Tween FadeGroup(Group* group, float alpha, float seconds) {
  return Tweens::To(group, [group] { return group->alpha; }, [group](float v) { group->alpha = v; }, alpha, seconds);
}

Tween MoveAnchored(Rect* rect, Vec2 to, float seconds) {
  return Tweens::To(rect, [rect] { return rect->Shift(); }, [rect](Vec2 v) { rect->SetShift(v); }, to, seconds);
}

Tween Resize(Rect* rect, Vec2 to, float seconds) {
  return Tweens::To(rect, [rect] { return rect->sizeDelta; }, [rect](Vec2 v) { rect->sizeDelta = v; }, to, seconds);
}

}  // namespace engine
