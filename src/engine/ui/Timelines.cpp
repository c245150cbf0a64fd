#include "engine/ui/Timelines.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"

namespace engine {

COMPONENT(Timelines);

namespace {

template <class T>
T* Need(const SceneObject& object) {
  T* component = object.Get<T>();
  if (!component) throw Error("a timeline changes '" + object.Name() + "', which lacks what it changes there");
  return component;
}

Tween FadeTarget(const SceneObject& object, float alpha, float seconds) {
  Group* group = object.Get<Group>();
  return group ? FadeGroup(group, alpha, seconds) : Fade(Need<Graphic>(object), alpha, seconds);
}

Tween Slide(Image* image, Vec2 to, float seconds) {
  return Tweens::To(image, [image] { return image->offset; }, [image](Vec2 v) { image->offset = v; }, to, seconds);
}

Tween Show(SceneObject* object, bool isShown) {
  return Tweens::To(
      object, [object] { return object->IsActive() ? 1 : 0; }, [object](int v) { object->SetActive(v != 0); },
      isShown ? 1 : 0, 0);
}

}  // namespace

const Timeline& Timelines::Find(const std::string& name) const {
  for (const Timeline& each : timelines) {
    if (name.empty() || each.name == name) return each;
  }
  throw Error("'" + Object().Name() + "' has no timeline '" + name + "'");
}

void Timelines::AddStep(const Sequence& sequence, const TimelineStep& step) const {
  SceneObject* target = step.target ? step.target.Get() : &Object();
  const float seconds = step.seconds;
  const auto add = [&](Tween tween) {
    sequence.Insert(
        step.after,
        tween.Eased(step.ease, step.overshoot).Looped(step.rounds, step.swings ? Loop::Yoyo : Loop::Restart));
  };
  const auto addMove = [&](Tween tween) { add(step.isRelative ? tween.Relative() : tween); };
  if (step.active) add(Show(target, *step.active));
  if (step.at) addMove(MoveAnchored(Need<Rect>(*target), *step.at, seconds));
  if (step.position) addMove(Tweens::MoveLocal(target, *step.position, seconds));
  if (step.size) add(Resize(Need<Rect>(*target), *step.size, seconds));
  if (step.scale) add(Tweens::Scale(target, *step.scale, seconds));
  if (step.turn) add(Tweens::Turn(target, *step.turn, seconds));
  if (step.alpha) add(FadeTarget(*target, *step.alpha, seconds));
  if (step.color) add(Tint(Need<Graphic>(*target), *step.color, seconds));
  if (step.fill) add(Fill(Need<Image>(*target), *step.fill, seconds));
  if (step.offset) add(Slide(Need<Image>(*target), *step.offset, seconds));
  if (step.shake) sequence.Insert(step.after, Tweens::ShakePosition(target, seconds, {.strength = *step.shake}));
  if (step.shakeTurn)
    sequence.Insert(step.after, Tweens::ShakeRotation(target, seconds, {.strength = *step.shakeTurn}));
  if (!step.call.IsEmpty()) {
    sequence.InsertCallback(step.after, [call = step.call, object = &Object()]() mutable {
      call.Resolve(*object);
      call.Run();
    });
  }
}

Sequence Timelines::Build(const Timeline& timeline) const {
  const Sequence sequence;
  for (const TimelineStep& step : timeline.steps) AddStep(sequence, step);
  return sequence.AppendInterval(timeline.rest);
}

Sequence Timelines::Make(const std::string& name) const { return Build(Find(name)); }

float Timelines::Duration(const std::string& name) const {
  float duration = 0;
  const Timeline& timeline = Find(name);
  for (const TimelineStep& step : timeline.steps) {
    duration = std::max(duration, step.after + step.seconds * static_cast<float>(std::max(step.rounds, 1)));
  }
  return duration + timeline.rest;
}

void Timelines::Stop() {
  if (isLooping) running.Rewind();
  running.Kill();
  end.Cancel();
}

Tween Timelines::Play(const std::string& name) {
  const Timeline& timeline = Find(name);
  Stop();
  end = {};
  playing = timeline.name;
  isLooping = timeline.loops;
  running = Build(timeline).Unscaled(isUnscaled).OnLoop([end = end]() mutable { end.Set(); });
  if (isLooping) running.Looped(-1);
  return running;
}

Task<> Timelines::PlayToEnd(const std::string& name) {
  Play(name);
  return end;
}

void Timelines::OnEnable() {
  if (start.empty()) {
    running.Play();
  } else {
    Play(start);
  }
}

void Timelines::OnDisable() { running.Pause(); }
void Timelines::OnDestroy() { Stop(); }

}  // namespace engine
