#pragma once
#include <cmath>

namespace engine {

// One axis of something that is dragged: follows the finger, goes on when let go, and comes back from beyond its ends.
class Scroller {
 public:
  float position = 0;  // 0 to most at rest
  float most = 0;

  void Hold();            // a finger touches it
  void Drag(float step);  // beyond an end it moves half as far
  void Release();
  void GoTo(float target);  // gently, to rest there
  void Jump(float place);   // at once
  bool Step(float delta);   // unscaled seconds; false at rest
  bool IsHeld() const { return isHeld; }
  bool Flies() const { return !isHeld && std::abs(speed) > 60; }  // fast enough that a finger means to stop it
  void Drop();  // the finger is gone without a release: rests, or returns from beyond an end
  float Speed() const { return speed; }
  float Landing() const;  // where the present swing would end

 private:
  float speed = 0;    // units a second
  float dragged = 0;  // since the last step
  float target = 0;
  bool isHeld = false, hasTarget = false, isMoving = false;
};

}  // namespace engine
