/*
 * Builds tweens from the values in a component and keeps the handle. Make chooses the tween
 * function by the kind of change, sets ease, callback, delay and rounds, and leaves the tween
 * paused. Play and Restart go through Make, so they reuse a tween that is still active.
 * TweenPlayer starts and pauses the prepared tweens on its own object.
 */
#include "engine/world/PreparedTween.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Group.h"
#include "engine/world/Picture.h"

namespace engine {

COMPONENT(PreparedTween);
COMPONENT(TweenPlayer);

namespace {

// A group is preferred to a graphic, and a graphic to a picture, whose alpha is changed directly.
// An object with none of them throws.
Tween FadeOne(SceneObject* object, float alpha, float seconds) {
  if (auto* group = object->Get<Group>()) return FadeGroup(group, alpha, seconds);
  if (auto* graphic = object->Get<Graphic>()) return Fade(graphic, alpha, seconds);
  auto* picture = object->Get<Picture>();
  if (!picture) throw Error("'" + object->Name() + "' has nothing to fade");
  return Tweens::To(
      picture, [picture] { return picture->color.a; }, [picture](float v) { picture->color.a = v; }, alpha, seconds);
}

Tween TintOne(SceneObject* object, const Color& color, float seconds) {
  if (auto* graphic = object->Get<Graphic>()) return Tint(graphic, color, seconds);
  auto* picture = object->Get<Picture>();
  if (!picture) throw Error("'" + object->Name() + "' has no color");
  return Tweens::To(
      picture, [picture] { return picture->color; }, [picture](Color v) { picture->color = v; }, color, seconds);
}

}  // namespace

Tween PreparedTween::MakeChange(SceneObject* object) const {
  auto* rect = object->Get<Rect>();
  const Tweens::Shaking shaking{.strength = strength};
  switch (change) {
    case TweenChange::Move:
      return rect ? MoveAnchored(rect, Vec2(to), duration) : Tweens::MoveLocal(object, to, duration);
    case TweenChange::Scale:
      return Tweens::Scale(object, to, duration);
    case TweenChange::Rotate:
      return Tweens::Rotate(object, to, duration);
    case TweenChange::Turn:
      return Tweens::Turn(object, to, duration);
    case TweenChange::Resize:
      if (!rect) throw Error("'" + object->Name() + "' has no rectangle");
      return Resize(rect, Vec2(to), duration);
    case TweenChange::Fade:
      return FadeOne(object, alpha, duration);
    case TweenChange::Tint:
      return TintOne(object, color, duration);
    case TweenChange::ShakePlace:
      return Tweens::ShakePosition(object, duration, shaking);
    case TweenChange::ShakeRotation:
      return Tweens::ShakeRotation(object, duration, shaking);
    case TweenChange::PunchScale:
      return Tweens::PunchScale(object, to, duration);
  }
  throw Error("no such change");
}

Tween PreparedTween::Make() {
  // While the tween is active, changes to the fields have no effect on it; Regenerate kills it
  // first for that reason.
  if (tween.IsActive()) return tween;
  tween = MakeChange(target ? target.Get() : &Object());
  // Relies on the order of TweenChange: the shakes and the punch come last and do not get the
  // ease.
  if (change < TweenChange::ShakePlace) tween.Eased(ease);
  if (isRelative) tween.Relative();
  if (isFrom) tween.FromValue();
  if (!call.IsEmpty()) {
    // The reference is checked again when the callback runs, since the component may be gone by
    // then.
    const auto run = [ref = Ref<PreparedTween>(this)] {
      if (ref) ref->call.Run();
    };
    // From here on the handle means the sequence, so delay, rounds and pause apply to the change
    // and the callback together, while ease, relative and from were set on the change alone.
    tween = Sequence().Insert(0, tween).InsertCallback(callAt, run);
  }
  tween.Delayed(delay).Looped(loops, goesBack ? Loop::Yoyo : Loop::Restart).Unscaled(isUnscaled).Pause();
  return tween;
}

Tween PreparedTween::Regenerate() {
  tween.Kill();
  return Make();
}

Tween PreparedTween::Play() {
  Make().Play();
  return tween;
}

Tween PreparedTween::Restart() {
  Make().Restart();
  return tween;
}

Tween PreparedTween::PlayById(std::string_view wanted) {
  // The first match wins, in the order of GetAll.
  for (auto* each : Object().GetAll<PreparedTween>()) {
    if (each->id == wanted) return each->Play();
  }
  return {};
}

void TweenPlayer::OnEnable() {
  for (auto* each : Object().GetAll<PreparedTween>()) restarts ? each->Restart() : each->Play();
}

void TweenPlayer::OnDisable() {
  // Paused, not killed, so that the next OnEnable can go on from the same place.
  for (auto* each : Object().GetAll<PreparedTween>()) each->Pause();
}

}  // namespace engine
