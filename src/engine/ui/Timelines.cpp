/*
 * Turns named lists of steps into tween sequences and plays one of them at a time. Find picks a
 * timeline, Build makes a fresh sequence from its steps, and Play stops the former one before it
 * keeps the new one in `running`. `end` is what PlayToEnd hands to whoever waits; Stop cancels it.
 * Enabling starts or resumes a timeline, and disabling completes, stops or pauses it, depending on
 * flags that Play took from the timeline.
 */
#include "engine/ui/Timelines.h"

#include <cmath>

#include "engine/core/SceneObject.h"
#include "engine/core/Tweens.h"
#include "engine/data/Numbers.h"
#include "engine/data/Text.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"

namespace engine {

COMPONENT(Timelines);

namespace {

// A group fades with what it holds; without one the object needs a Graphic.
Tween FadeTarget(const SceneObject& object, float alpha, float seconds) {
  Group* group = object.Get<Group>();
  return group ? FadeGroup(group, alpha, seconds) : Fade(object.Need<Graphic>(), alpha, seconds);
}

Tween Slide(Image* image, Vec2 to, float seconds) {
  return Tweens::To(image, [image] { return image->offset; }, [image](Vec2 v) { image->offset = v; }, to, seconds);
}

// A tween of no length instead of a plain call, so that a rewind has an earlier state to put back.
Tween Show(SceneObject* object, bool isShown) {
  return Tweens::To(
      object, [object] { return object->IsActive() ? 1 : 0; }, [object](int v) { object->SetActive(v != 0); },
      isShown ? 1 : 0, 0);
}

// "Text.size", "ParticleSystem.look.rate": a number in a component's record.
struct Number {
  const Component* component;
  const FieldInfo* field;
  // The innermost record that holds the field, which may lie inside the component's own.
  void* record;

  // Get and Set treat a kind that they don't name as an int, so one added here needs its own case
  // in both.
  static bool Is(const FieldInfo& field) {
    const ValueType::Kind kind = field.type->kind;
    return kind == ValueType::Kind::Single || kind == ValueType::Kind::Double || kind == ValueType::Kind::Whole ||
           kind == ValueType::Kind::Flag;
  }
  double Get() const {
    const void* value = field->In(record);
    switch (field->type->kind) {
      case ValueType::Kind::Single:
        return *static_cast<const float*>(value);
      case ValueType::Kind::Double:
        return *static_cast<const double*>(value);
      case ValueType::Kind::Flag:
        return *static_cast<const bool*>(value) ? 1 : 0;
      default:
        return *static_cast<const int*>(value);
    }
  }
  // Whole numbers are rounded, so 2.6 is stored as 3, and a flag turns on from 0.5, halfway from 0
  // to 1.
  void Set(double to) const {
    void* value = field->In(record);
    switch (field->type->kind) {
      case ValueType::Kind::Single:
        *static_cast<float*>(value) = static_cast<float>(to);
        break;
      case ValueType::Kind::Double:
        *static_cast<double*>(value) = to;
        break;
      case ValueType::Kind::Flag:
        *static_cast<bool*>(value) = to >= 0.5f;
        break;
      default:
        *static_cast<int*>(value) = ToInt(std::round(to));
    }
  }
};

// For "ParticleSystem.look.rate" the first word picks the component by type, "look" has to be a
// record and "rate" a number in it. If a word doesn't fit, the next component of that type is
// tried. A path of one word finds nothing and throws.
Number FindNumber(const SceneObject& object, const std::string& path) {
  const std::vector<std::string_view> words = Split(path, '.');
  for (Component* component : object.Components()) {
    if (component->Type().name != words[0] || !component->Type().record) continue;
    const RecordInfo* info = component->Type().record();
    void* record = component->Type().self(component);
    for (size_t i = 1; i < words.size() && info; i++) {
      const FieldInfo* field = info->FindKey(words[i]);
      if (!field) break;
      if (i + 1 == words.size() && Number::Is(*field)) return {component, field, record};
      info = field->type->kind == ValueType::Kind::Record ? field->type->record() : nullptr;
      record = field->In(record);
    }
  }
  throw Error("'" + object.Name() + "' has no number '" + path + "'");
}

Tween ChangeNumber(const SceneObject& object, const std::string& path, double to, float seconds) {
  // Looked up while the sequence is built, so a wrong path throws then and not in the middle of
  // playing.
  const Number number = FindNumber(object, path);
  return Tweens::To(
      number.component, [number] { return number.Get(); }, [number](double v) { number.Set(v); }, to, seconds);
}

Tween ChangeMaterial(Image* image, const std::string& name, float to, float seconds) {
  return Tweens::To(
      image, [image, name] { return image->OwnMaterial().GetFloat(name); },
      [image, name](float v) { image->OwnMaterial().SetFloat(name, v); }, to, seconds);
}

}  // namespace

// Adds timelines, and one with a known name replaces the old one in its place: a, b taking b, c
// gives a, the new b, c. The result is gathered in a list of its own, so if a trial Build throws,
// the present timelines stay as they were.
void Timelines::Take(const List<Timeline>& more) {
  List<Timeline> all = List<Timeline>::New();
  for (const Timeline& each : timelines) all.Add(each);
  for (const Timeline& each : more) {
    Build(each).Kill();  // a step that can't be is told with the template's other faults
    int place = 0;
    while (place < all.Count() && all[place].name != each.name) place++;
    if (place < all.Count()) {
      all[place] = each;
    } else {
      all.Add(each);
    }
  }
  timelines = all;
}

// An empty name means the first timeline; an empty list throws.
const Timeline& Timelines::Find(const std::string& name) const {
  for (const Timeline& each : timelines) {
    if (name.empty() || each.name == name) return each;
  }
  throw Error("'" + Object().Name() + "' has no timeline '" + name + "'");
}

// What a step sets starts together at `after`, on the step's target or, without one, on this
// object.
void Timelines::AddStep(const Sequence& sequence, const TimelineStep& step) const {
  SceneObject* target = step.target ? step.target.Get() : &Object();
  const float seconds = step.seconds;
  const auto add = [&](Tween tween) {
    sequence.Insert(
        step.after,
        tween.Eased(step.ease, step.overshoot).Looped(step.rounds, step.swings ? Loop::Yoyo : Loop::Restart));
  };
  // Only `at` and `position` can be relative; the other values are taken as they stand.
  const auto addMove = [&](Tween tween) { add(step.isRelative ? tween.Relative() : tween); };
  if (step.active) add(Show(target, *step.active));
  if (step.at) addMove(MoveAnchored(target->Need<Rect>(), *step.at, seconds));
  if (step.position) addMove(Tweens::MoveLocal(target, *step.position, seconds));
  if (step.size) add(Resize(target->Need<Rect>(), *step.size, seconds));
  if (step.scale) add(Tweens::Scale(target, *step.scale, seconds));
  if (step.turn) add(Tweens::Turn(target, *step.turn, seconds));
  if (step.alpha) add(FadeTarget(*target, *step.alpha, seconds));
  if (step.color) add(Tint(target->Need<Graphic>(), *step.color, seconds));
  if (step.fill) add(Fill(target->Need<Image>(), *step.fill, seconds));
  if (step.offset) add(Slide(target->Need<Image>(), *step.offset, seconds));
  for (const auto& [name, value] : step.material) add(ChangeMaterial(target->Need<Image>(), name, value, seconds));
  for (const auto& [path, value] : step.numbers) add(ChangeNumber(*target, path, value, seconds));
  // Shakes go in directly, without the step's easing and rounds.
  if (step.shake) sequence.Insert(step.after, Tweens::ShakePosition(target, seconds, {.strength = *step.shake}));
  if (step.shakeTurn)
    sequence.Insert(step.after, Tweens::ShakeRotation(target, seconds, {.strength = *step.shakeTurn}));
  if (!step.call.IsEmpty()) {
    const auto run = [call = step.call, object = &Object()]() mutable {
      // Resolved when the moment comes, and against the object of the timelines, not the step's
      // target.
      call.Resolve(*object);
      call.Run();
    };
    sequence.InsertCallback(step.after, {this, run});
  }
}

Sequence Timelines::Build(const Timeline& timeline) const {
  const Sequence sequence = Sequence::New(this);
  for (const TimelineStep& step : timeline.steps) AddStep(sequence, step);
  // The rest follows the last step, so a looping timeline waits that long before it begins again.
  return sequence.AppendInterval(timeline.rest);
}

Sequence Timelines::Make(const std::string& name) const { return Build(Find(name)); }

float Timelines::Duration(const std::string& name) const {
  float duration = 0;
  const Timeline& timeline = Find(name);
  for (const TimelineStep& step : timeline.steps) {
    // A step after 0.5 seconds that takes 0.2 in 3 rounds ends at 1.1. Zero or negative rounds
    // count as one, so an endless step doesn't make the length negative.
    duration = std::max(duration, step.after + step.seconds * static_cast<float>(std::max(step.rounds, 1)));
  }
  return duration + timeline.rest;
}

void Timelines::Stop() {
  // Comes before Kill, while there is still a sequence to rewind.
  if (isGivingBack) running.Rewind();
  running.Kill();
  end.Cancel();
}

Tween Timelines::Play(const std::string& name) {
  const Timeline& timeline = Find(name);
  // Stop reads `isGivingBack` of the former timeline, so it has to run before the flags below
  // change. Find comes even earlier: an unknown name throws and leaves the former one playing.
  Stop();
  end = {};
  playing = timeline.name;
  isGivingBack = timeline.loops || timeline.givesBack;
  isFinishing = timeline.finishes;
  running = Build(timeline).Unscaled(isUnscaled).OnLoop({this, [this] { end.Set(); }});
  if (timeline.loops) running.Looped(-1);
  // Kept after its end, so that a later Stop can still rewind it.
  if (timeline.givesBack) running.Kept();
  return running;
}

Task<> Timelines::PlayToEnd(const std::string& name) {
  Play(name);
  // Play has replaced `end` by now; taken earlier, it would be the one that Stop cancels.
  return end;
}

void Timelines::OnEnable() {
  if (start.empty()) {
    // Goes on with what OnDisable paused; with a `start` the timeline begins anew instead.
    running.Play();
  } else {
    Play(start);
  }
}

void Timelines::OnDisable() {
  // A finishing timeline jumps to its end values, but not on an object that is about to go.
  if (isFinishing && !Object().IsDoomed()) {
    running.Complete();
  } else if (isGivingBack && !start.empty()) {
    Stop();  // otherwise a pool's next user would find changed values
  } else {
    running.Pause();  // a timeline that hides its own object still reports its end
  }
}
// Cancels `end` too, so that nobody waits for a timeline that is gone.
void Timelines::OnDestroy() { Stop(); }

}  // namespace engine
