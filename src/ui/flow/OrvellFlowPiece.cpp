#include "ui/flow/OrvellFlowPiece.h"

#include <algorithm>
#include <cmath>
#include <glm/glm.hpp>

#include "base/settings/HapticManager.h"
#include "engine/core/Random.h"

using namespace engine;

COMPONENT(OrvellFlowPiece);

namespace {

constexpr float kArrival = 100;  // distance to the target at which a piece begins to land

}  // namespace

void OrvellFlowPiece::Launch(const DistortedMovementSettings& how, float delay, Vec2 start, SceneObject* goal,
                             std::function<void()> onReach) {
  settings = how;
  OnOrvellReach = std::move(onReach);
  position = start;
  target = goal;
  Aim();
  Get<Rect>()->SetAnchoredPosition(position);
  Object().SetLocalScale(settings.initialScale);
  Begin(delay);
}

Task<> OrvellFlowPiece::Begin(float delay) {
  co_await WaitSecondsUnscaled(delay);
  flowDelay = Random::Range(settings.minFlowDelay, settings.maxFlowDelay);
  xa = Random::Range(settings.minXA, settings.maxXA);
  ya = Random::Range(settings.minYA, settings.maxYA);
  hasStarted = true;
  HapticManager::PlayHapticPreset(HapticPreset::Selection);
}

void OrvellFlowPiece::Update() {
  if (!hasStarted) return;
  if (target && target->IsActiveInTree()) Aim();  // the page with the target may be leaving
  if (isReached) return Land();
  const float delta = Time::UnscaledDelta();
  moveSpeedFactor = std::min(moveSpeedFactor + 0.6f * delta, 1.0f);
  if (!settings.ignoreUpdateScale) {
    const Vec3 scale = Object().LocalScale();
    Object().SetLocalScale(scale + (Vec3(settings.scale) - scale) * 0.2f);
  }
  position += Vec2(xa, ya) * (delta * 60 * 20);
  if (settings.hasRotationAnimation) Object().SetLocalEuler(Object().LocalEuler() + Vec3(0, 0, xa * 600 * delta));
  xa *= std::pow(0.99f, delta * settings.separateSpeedXA) * 0.975f;
  ya *= std::pow(0.99f, delta * settings.separateSpeedYA) * 0.95f;
  flowDelay -= delta;
  Vec2 way = moveTarget - position;
  if (const float distance = glm::length(way); flowDelay <= 0 && distance > 0) {
    // Never beyond the target, however slow the frames are.
    position += way / distance * std::min(settings.speedFactor * moveSpeedFactor * 1800 * delta, distance);
    way = moveTarget - position;
  }
  Get<Rect>()->SetAnchoredPosition(position);
  if (glm::length(way) >= kArrival) return;
  isReached = true;
  HapticManager::PlayHapticPreset(HapticPreset::Selection);
  OnOrvellReach();
}

void OrvellFlowPiece::Aim() { moveTarget = Object().Parent()->Need<Rect>()->FromWorld(Vec2(target->Position())); }

// Covers the last distance while the piece shrinks.
void OrvellFlowPiece::Land() {
  const Vec3 scale = Object().LocalScale() + (settings.fadeOutScale - Object().LocalScale()) * 0.3f;
  position += (moveTarget - position) * 0.3f;
  Object().SetLocalScale(scale);
  Get<Rect>()->SetAnchoredPosition(position);
  if (glm::distance(scale, settings.fadeOutScale) < 0.025f) Object().Destroy();
}
