#include "engine/ui/Entrance.h"

#include <algorithm>

#include "engine/content/Template.h"
#include "engine/core/Easing.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/ui/Timelines.h"

namespace engine {

COMPONENT(Entrance);

namespace {

const bool hasKey = [] {
  AddTemplateKey("stagger", [](SceneObject& object, const Json& value) {
    Entrance* entrance = object.Get<Entrance>();
    if (!entrance) entrance = static_cast<Entrance*>(object.Add(ComponentTypeOf<Entrance>(), true));
    ReadJson(value, entrance->stagger);
  });
  return true;
}();

constexpr int kMostInTurn = 12;

}  // namespace

// Of many only the first come in turn: who scrolls down doesn't wait for them.
float Entrance::StartOf(int place) const { return after + stagger * static_cast<float>(std::min(place, kMostInTurn)); }

void Entrance::Play() {
  time = 0;
  landed = 0;
  isRunning = true;
}

void Entrance::Finish() { time = std::max(time, StartOf(Object().ChildCount()) + seconds); }

void Entrance::LateUpdate() {
  if (!isRunning || std::ranges::none_of(Object().ChildrenInPlace(), &SceneObject::IsActive)) return;
  time += Time::UnscaledDelta();
  if (!landing.empty()) Land();
  isRunning = time < StartOf(Object().ChildCount()) + seconds;
}

void Entrance::Land() {
  constexpr float kFirstTouch = 0.37f;  // of the way the easing reaches its end, before it swings beyond
  int place = 0;
  const std::vector<SceneObject*> children = Object().Children();
  for (const SceneObject* child : children) {
    if (!child->IsActive() || place++ < landed) continue;
    if (time < StartOf(landed) + seconds * kFirstTouch) return;
    landed++;
    if (Timelines* timelines = child->Get<Timelines>()) timelines->Play(landing);
  }
}

Entrance::Pose Entrance::PoseOf(int place) const {
  const float part = std::clamp((time - StartOf(place)) / std::max(seconds, 1e-3f), 0.0f, 1.0f);
  const float way = ApplyEase(Ease::OutBack, part);
  return {scale + (1 - scale) * way, std::min(part * 3, 1.0f), 1 - way};
}

}  // namespace engine
