#pragma once
#include <functional>
#include <string_view>

#include "engine/core/Easing.h"
#include "engine/core/Ref.h"

namespace engine {

class Curve;

namespace tween {
class Node;
}

enum class Loop { Restart, Yoyo, Add };  // each way of Yoyo is one loop; Add goes on from where the last round ended

// A change that goes on by itself: a small handle. Everything is harmless on one that is finished, killed or was never
// made, and from inside its own callbacks. Unless told otherwise it runs in scaled time, slows down toward its end
// (OutQuad), reads its start value when it first runs and is released when complete.
class Tween {
 public:
  Tween() = default;

  // How it runs; each gives the same handle back.
  Tween Eased(Ease ease, float overshoot = kUsualOvershoot) const;
  Tween Eased(const Curve& curve) const;
  Tween Delayed(float seconds) const;  // its start callback comes after that
  Tween Unscaled(bool value = true) const;
  Tween Looped(int count, Loop kind = Loop::Restart) const;  // -1: for ever
  Tween Relative() const;                                    // to what it finds plus the value
  Tween FromValue() const;                                   // starts at the value and ends at what it finds
  Tween WithSpeed() const;                                   // the duration given is units per second
  Tween Kept() const;                                        // stays for rewinding when complete
  Tween WithId(const void* object) const;
  Tween WithId(std::string_view name, int number = 0) const;
  Tween TimeScaled(float factor) const;  // also while running, for everything inside

  Tween OnStart(std::function<void()> call) const;
  Tween OnUpdate(std::function<void()> call) const;  // after the value is set
  Tween OnLoop(std::function<void()> call) const;    // at each round's end
  Tween OnComplete(std::function<void()> call) const;
  // With an owner: not called once that one is destroyed.
  template <class Owner, class Class>
  Tween OnComplete(Owner* owner, void (Class::*method)()) const {
    return OnComplete([ref = Ref<Owner>(owner), method] {
      if (ref && !ref->IsDoomed()) (ref.Get()->*method)();
    });
  }

  void Kill(bool complete = false) const;  // without completing no callback runs
  void Complete() const;                   // the end values and callbacks, at once; an endless one just stops
  void Rewind() const;                     // back to the start value and to before its delay, paused
  void Restart() const;
  void Pause() const;
  void Play() const;

  bool IsActive() const;    // not killed, and not released after its end
  bool IsPlaying() const;   // active, not paused, not complete
  bool IsComplete() const;  // only kept ones can tell
  bool IsOver() const { return !IsActive() || IsComplete(); }
  float Duration() const;  // all rounds and the delay; endless ones count with one round

 protected:
  friend class Sequence;
  friend class Tweens;
  explicit Tween(tween::Node& node);
  tween::Node* Get() const;

  tween::Node* node = nullptr;
  uint32_t generation = 0;
};

// Tweens along one timeline. A tween put into it no longer runs by itself.
class Sequence : public Tween {
 public:
  Sequence();
  Sequence Insert(float at, Tween tween) const;
  Sequence Append(Tween tween) const;
  Sequence Join(Tween tween) const;  // starts with the one added last
  Sequence Prepend(Tween tween) const;
  Sequence AppendInterval(float seconds) const;
  Sequence PrependInterval(float seconds) const;
  Sequence AppendCallback(std::function<void()> call) const;
  Sequence InsertCallback(float at, std::function<void()> call) const;
};

}  // namespace engine
