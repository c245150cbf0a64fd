#pragma once
#include <optional>
#include <string>

#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/core/Tween.h"
#include "engine/data/Record.h"

namespace engine {

// One change: what is given moves there from what it finds. Without seconds it is made at once.
struct TimelineStep {
  Ref<SceneObject> target;  // none: the object of the timelines
  float after = 0;          // seconds since the timeline began
  float seconds = 0;
  Ease ease = Ease::OutQuad;
  float overshoot = kUsualOvershoot;
  int rounds = 1;
  bool swings = false;      // each second round goes back
  bool isRelative = false;  // `at` and `position` count from what it finds

  std::optional<Vec2> at, size;  // of rectangles
  std::optional<Vec3> position;  // of other objects
  std::optional<Vec3> scale;
  std::optional<Vec3> turn;    // by so many degrees, full turns too
  std::optional<float> alpha;  // of its group, else of its picture or text
  std::optional<Color> color;
  std::optional<float> fill;              // of a filled image
  std::optional<Vec2> offset;             // of a tiled image
  std::optional<float> shake, shakeTurn;  // units, degrees
  std::optional<bool> active;             // being shown plays an effect
  Map<std::string, float> material;       // of an image: { "_ShineLocation": 1 }
  Map<std::string, float> numbers;        // of its components: { "Text.size": 60 }; 0 and 1 for no and yes
  BoundActions call;
  RECORD(TimelineStep, target, after, seconds, ease, overshoot, rounds, swings, isRelative, at, size, position, scale,
         turn, alpha, color, fill, offset, shake, shakeTurn, active, material, numbers, call)
};

struct Timeline {
  std::string name;
  bool loops = false;
  bool givesBack = false;  // what it has changed, before it or another one begins, as loops do
  bool finishes = false;   // hidden half way it jumps to its end, instead of going on when shown again
  float rest = 0;          // seconds after its last step
  List<TimelineStep> steps;
  RECORD(Timeline, name, loops, givesBack, finishes, rest, steps)
};

// Movements written in a template, played by name one at a time: how a toast rises, a chest opens, a hand points.
class Timelines final : public Component {
 public:
  List<Timeline> timelines;  // a template that uses another one replaces those it names again and keeps the rest
  std::string start;         // plays whenever this is shown; empty: none
  bool isUnscaled = true;    // the interface moves while a run stands still

  // Replaces what runs. An empty name is the first one.
  Tween Play(const std::string& name);
  // Play, and its end to wait for: of the first round when it loops. Who waits for one that is replaced never goes on.
  Task<> PlayToEnd(const std::string& name);
  Sequence Make(
      const std::string& name) const;  // to be put into another sequence; finds its start values when it begins
  float Duration(const std::string& name) const;
  void Stop();
  const std::string& Playing() const { return playing; }  // the one played last

  void OnEnable() override;
  void OnDisable() override;
  void OnDestroy() override;
  void Take(const List<Timeline>& more);
  const List<Timeline>& GetTimelines() const { return timelines; }
  RECORD(Timelines, (timelines, Through<&Timelines::Take, &Timelines::GetTimelines>()), start, isUnscaled)
  ACTIONS(Timelines, Play, Stop)

 private:
  const Timeline& Find(const std::string& name) const;
  void AddStep(const Sequence& sequence, const TimelineStep& step) const;
  Sequence Build(const Timeline& timeline) const;

  Tween running;
  std::string playing;
  bool isGivingBack = false, isFinishing = false;
  Completion<> end;
};

}  // namespace engine
