#include "menu/hall/LevelUpMovement.h"

#include "engine/core/Tweens.h"
#include "engine/ui/Graphic.h"

using namespace engine;

COMPONENT(LevelUpMovement);

namespace {

constexpr float kPulse = 0.15f, kLarger = 1.2f;
constexpr float kChange = 0.3f, kSweep = 0.65f;  // seconds
constexpr Vec2 kFrom{-216, 160};
constexpr float kEnd = 515, kSecondEnd = 305;

void Pulse(const Sequence& sequence, float at, SceneObject* what) {
  sequence.Insert(at, Tweens::Scale(what, kLarger, kPulse));
  sequence.Insert(at + kPulse, Tweens::Scale(what, 1, kPulse));
}

}  // namespace

void LevelUpMovement::Play(SceneObject& whom, const std::vector<SceneObject*>& numbers, TweenCall change) {
  running.Kill(true);
  running = Sequence::New(this).Unscaled();
  for (const auto& [shine, end] : {std::pair(&shine1, kEnd), {&shine2, kSecondEnd}}) {
    (*shine)->SetAnchoredPosition(kFrom);
    running.Insert(kChange, MoveAnchored(*shine, {end, kFrom.y}, kSweep));
  }
  Pulse(running, 0, &whom);
  for (SceneObject* each : numbers) Pulse(running, kChange, each);
  running.InsertCallback(kChange, std::move(change));
}
