#pragma once
#include <functional>

#include "engine/core/Component.h"
#include "engine/core/Task.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"

// How the pieces of a flight move.
struct DistortedMovementSettings {
  float minXA = 0, maxXA = 0, minYA = 0, maxYA = 0;  // the range of a piece's first speed
  float timeToGenerate = 1, maxTimeStep = 0.25f;     // seconds in which all begin, and between two at most
  float scale = 1.5f;                                // size during the flight
  float speedFactor = 1;
  bool hasRotationAnimation = true;
  float separateSpeedXA = 600, separateSpeedYA = 600;  // how soon the kick wears off
  float minFlowDelay = 0, maxFlowDelay = 0;            // seconds before they turn to their target
  engine::Vec3 fadeOutScale{0}, initialScale{0};
  bool ignoreUpdateScale = false;
};

// One picture of a flight: it is thrown up and then glides to its target.
class OrvellFlowPiece final : public engine::Component {
 public:
  engine::Ref<engine::LivePicture> image, sign;  // `sign` lies on the picture: the slot that a blueprint is for

  // The start is a place of its parent's rectangle.
  void Launch(const DistortedMovementSettings& settings, float delay, engine::Vec2 start, engine::SceneObject* target,
              std::function<void()> onReach);
  void Update() override;
  RECORD(OrvellFlowPiece, image, sign)

 private:
  engine::Task<> Begin(float delay);
  void Aim();
  void Land();

  DistortedMovementSettings settings;
  std::function<void()> OnOrvellReach;
  engine::Ref<engine::SceneObject> target;
  engine::Vec2 position{0}, moveTarget{0};
  bool isReached = false, hasStarted = false;
  float moveSpeedFactor = 0, xa = 0, ya = 0, flowDelay = 0;
};
