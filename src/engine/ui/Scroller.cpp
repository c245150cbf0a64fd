#include "engine/ui/Scroller.h"

#include <algorithm>
#include <cmath>

#include "engine/data/Numbers.h"

namespace engine {
namespace {

constexpr float kSlowing = 4;         // of the speed, a second
constexpr float kSwingTime = 0.04f;   // a swing's speed is that of its last moments, in seconds
constexpr float kReturnTime = 0.25f;  // settled after about a second
constexpr float kTargetTime = 0.13f;  // settled after half a second, since the player waits for it
constexpr float kLastSpeed = 150;     // at least, on the way to a target: its end would take as long as the rest
constexpr float kRestSpeed = 8, kRestDistance = 0.25f;

}  // namespace

void Scroller::Hold() {
  isHeld = isMoving = true;
  hasTarget = false;
  speed = dragged = 0;
}

void Scroller::Drag(float step) {
  if (!isHeld) return;
  const bool isBeyond = position < 0 || position > most;
  position += isBeyond ? step / 2 : step;
  dragged += step;
}

void Scroller::Release() { isHeld = false; }

void Scroller::Drop() {
  isHeld = false;
  speed = dragged = 0;
}

void Scroller::GoTo(float place) {
  target = place;
  hasTarget = isMoving = true;
}

void Scroller::Jump(float place) {
  position = place;
  speed = 0;
  hasTarget = isMoving = false;
}

float Scroller::Landing() const {
  return hasTarget ? target : std::clamp(position + speed / kSlowing, 0.0f, std::max(most, 0.0f));
}

bool Scroller::Step(float delta) {
  if (delta <= 0) return isMoving;
  if (isHeld) {
    speed = Lerp(speed, dragged / delta, 1 - std::exp(-delta / kSwingTime));
    dragged = 0;
    return true;
  }
  const float end = std::clamp(position, 0.0f, std::max(most, 0.0f));
  if (!isMoving && position == end) return false;
  isMoving = true;
  if (hasTarget || position != end) {
    const float to = hasTarget ? target : end;
    position = SmoothDamp(position, to, speed, hasTarget ? kTargetTime : kReturnTime, delta);
    if (hasTarget) position += std::clamp(to - position, -kLastSpeed * delta, kLastSpeed * delta);
    if (std::abs(position - to) > kRestDistance) return true;
    position = to;
  } else {
    position += speed * delta;
    speed *= std::exp(-kSlowing * delta);
    if (std::abs(speed) > kRestSpeed) return true;
  }
  speed = 0;
  hasTarget = isMoving = false;
  return false;
}

}  // namespace engine
