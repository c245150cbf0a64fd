#pragma once
#include <cmath>
#include <functional>
#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/core/Math.h"
#include "engine/core/Memory.h"
#include "engine/core/Task.h"
#include "engine/core/Tween.h"

namespace engine {

class SceneObject;

namespace tween {

// What a tween changes: finds its start when it first runs, then sets the value for a part of the way.
class Motion {
 public:
  virtual ~Motion() = default;
  static void* operator new(size_t size) { return TakeMemory(size); }
  static void operator delete(void* memory, size_t size) { GiveMemory(memory, size); }

  virtual void Begin(bool isRelative, bool isStartGiven) = 0;
  virtual void Apply(float part) = 0;           // beyond 1 for what overshoots or adds up
  virtual float Distance() const { return 0; }  // after Begin, for tweens with a speed
};

template <class T>
T Between(const T& from, const T& to, float part) {
  return from + (to - from) * part;
}
inline int Between(int from, int to, float part) {
  return from + static_cast<int>(std::lround((static_cast<double>(to) - from) * part));
}
inline double Between(double from, double to, float part) { return from + (to - from) * part; }
inline Quat Between(const Quat& from, const Quat& to, float part) { return glm::slerp(from, to, part); }
inline Color Between(const Color& from, const Color& to, float part) {
  return {Between(from.r, to.r, part), Between(from.g, to.g, part), Between(from.b, to.b, part),
          Between(from.a, to.a, part)};
}
template <class T>
T Sum(const T& a, const T& b) {
  return a + b;
}
inline Quat Sum(const Quat& a, const Quat& b) { return b * a; }
inline Color Sum(const Color& a, const Color& b) { return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a}; }
template <class T>
float DistanceOf(const T& from, const T& to) {
  if constexpr (std::is_arithmetic_v<T>) {
    return static_cast<float>(std::abs(to - from));
  } else if constexpr (std::is_same_v<T, Vec2> || std::is_same_v<T, Vec3>) {
    return glm::length(to - from);
  } else {
    return 1;
  }
}

template <class T, class Get, class Set>
class ValueMotion final : public Motion {
 public:
  ValueMotion(Get get, Set set, T value) : get(std::move(get)), set(std::move(set)), to(value) {}

  void Begin(bool isRelative, bool isStartGiven) override {
    from = get();
    if (isRelative) to = Sum(from, to);
    if (isStartGiven) {
      std::swap(from, to);
      set(from);
    }
  }
  void Apply(float part) override { set(part == 1 ? to : Between(from, to, part)); }
  float Distance() const override { return DistanceOf(from, to); }

 private:
  Get get;
  Set set;
  T from{}, to;
};

}  // namespace tween

class Tweens {
 public:
  // `target` is a scene object or component: the tween ends silently when it is gone.
  template <class Get, class Set, class T>
  static Tween To(const Tracked* target, Get get, Set set, T end, float seconds) {
    using Value = std::decay_t<decltype(get())>;
    return Make(
        target,
        std::make_unique<tween::ValueMotion<Value, Get, Set>>(std::move(get), std::move(set), static_cast<Value>(end)),
        seconds);
  }
  static Tween Make(const Tracked* target, std::unique_ptr<tween::Motion> motion, float seconds);
  static Tween Delay(float seconds, std::function<void()> call) { return Delay(nullptr, seconds, std::move(call)); }
  static Tween Delay(const Tracked* owner, float seconds, std::function<void()> call);  // one call, later

  static Tween Move(SceneObject* object, Vec3 end, float seconds);
  static Tween MoveLocal(SceneObject* object, Vec3 end, float seconds);
  static Tween MoveLocalAxis(SceneObject* object, int axis, float end, float seconds);
  static Tween Scale(SceneObject* object, Vec3 end, float seconds);
  static Tween Scale(SceneObject* object, float end, float seconds) { return Scale(object, Vec3(end), seconds); }
  static Tween Rotate(SceneObject* object, Vec3 endEuler, float seconds);  // local, the short way
  static Tween Turn(SceneObject* object, Vec3 degrees, float seconds);     // local, by so much, full turns too

  struct Shaking {
    float strength = 1;
    int vibrato = 10;       // swings a second
    float randomness = 90;  // degrees by which the direction may change
    bool fadesOut = true;
  };
  // Around the present value, which it has again at the end.
  template <class Get, class Set>
  static Tween Shake(const Tracked* target, Get get, Set set, float seconds, Shaking how) {
    return Make(target, NewSwing(std::move(get), std::move(set), ShakeOffsets(seconds, how)), seconds)
        .Eased(Ease::Linear);
  }
  template <class Get, class Set>
  static Tween Punch(const Tracked* target, Get get, Set set, Vec3 by, float seconds, int vibrato = 10,
                     float elasticity = 1) {
    return Make(target, NewSwing(std::move(get), std::move(set), PunchOffsets(by, seconds, vibrato, elasticity)),
                seconds)
        .Eased(Ease::Linear);
  }
  static Tween ShakePosition(SceneObject* object, float seconds, Shaking how);  // local
  static Tween ShakeRotation(SceneObject* object, float seconds, Shaking how);
  static Tween PunchScale(SceneObject* object, Vec3 by, float seconds, int vibrato = 10, float elasticity = 1);
  static Tween PunchPosition(SceneObject* object, Vec3 by, float seconds, int vibrato = 10, float elasticity = 1);

  static void KillAll();  // delayed calls too; no callback runs
  static void Kill(const void* targetOrId, bool complete = false);
  static void Kill(std::string_view name, int number = 0, bool complete = false);
  static int Count();
  static void Step(float scaledDelta, float unscaledDelta);

 private:
  // Swings through offsets of the value, evenly spread over the time.
  static std::unique_ptr<tween::Motion> NewSwing(std::function<Vec3()> get, std::function<void(Vec3)> set,
                                                 std::vector<Vec3> offsets);
  static std::vector<Vec3> ShakeOffsets(float seconds, const Shaking& how);
  static std::vector<Vec3> PunchOffsets(Vec3 by, float seconds, int vibrato, float elasticity);
};

// Ends also when the tween is killed or its target goes.
inline auto WaitFor(Tween tween) {
  return WaitUntil([tween] { return tween.IsOver(); });
}

}  // namespace engine
