#pragma once
#include <cmath>
#include <cstring>
#include <functional>
#include <limits>
#include <memory>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "engine/core/Math.h"
#include "engine/core/Memory.h"
#include "engine/core/Task.h"
#include "engine/core/Tween.h"

namespace engine {

class SceneObject;

namespace tween {

// What a tween changes: finds its start when it first runs, then sets the value for a part of the way.
class Motion : public Pooled {
 public:
  virtual ~Motion() = default;

  virtual void Begin(bool isRelative, bool isStartGiven) = 0;
  virtual void Apply(float part) = 0;                                // beyond 1 for what overshoots or adds up
  virtual float Distance() const { return 0; }                       // after Begin, for tweens with a speed
  virtual bool Swings() const { return false; }                      // true for movements around a place of rest
  virtual bool ChangesSameAs(const Motion&) const { return false; }  // the same value of one owner
};

template <class T>
T Between(const T& from, const T& to, float part) {
  return from + (to - from) * part;
}
template <std::integral T>
T Between(const T& from, const T& to, float part) {
  using Limits = std::numeric_limits<T>;
  const long double value = std::round(from + (static_cast<long double>(to) - from) * part);
  if (value <= static_cast<long double>(Limits::lowest())) return Limits::lowest();
  return value >= static_cast<long double>(Limits::max()) ? Limits::max() : static_cast<T>(value);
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
    return std::abs(static_cast<float>(to) - static_cast<float>(from));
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
  bool ChangesSameAs(const Motion& other) const override {
    if constexpr (std::has_unique_object_representations_v<Set>) {
      return typeid(other) == typeid(*this) &&
             std::memcmp(&static_cast<const ValueMotion&>(other).set, &set, sizeof set) == 0;
    } else {
      return false;
    }
  }

 private:
  Get get;
  Set set;
  T from{}, to;
};

}  // namespace tween

class Tweens {
 public:
  // Whatever a getter reads and a setter writes. The tween ends silently when its target is gone; {} stands for none.
  // It also does when another begins to change the same value: one with the same target and an equal setter, which can
  // be told as long as setters hold nothing but pointers.
  template <class Get, class Set, class T>
  static Tween To(OwnerRef target, Get get, Set set, T end, float seconds,
                  std::source_location place = std::source_location::current()) {
    using Value = std::decay_t<decltype(get())>;
    return Make(
        std::move(target),
        std::make_unique<tween::ValueMotion<Value, Get, Set>>(std::move(get), std::move(set), static_cast<Value>(end)),
        seconds, place);
  }
  static Tween Make(OwnerRef target, std::unique_ptr<tween::Motion> motion, float seconds,
                    std::source_location place = std::source_location::current());

  // One call, later: Delay(this, 0.5f, [this] { … }) or Delay(this, 0.5f, &Popup::Close).
  static Tween Delay(OwnerRef owner, float seconds, TweenCall call) {
    return Make(std::move(owner), nullptr, seconds).OnComplete(std::move(call));
  }
  template <std::invocable Function>
  static Tween Delay(OwnerRef owner, float seconds, Function function,
                     std::source_location place = std::source_location::current()) {
    return Delay(std::move(owner), seconds, TweenCall({}, std::move(function), place));
  }
  template <class Owner, class Class, class Result>
  static Tween Delay(Owner* owner, float seconds, Result (Class::*method)(),
                     std::source_location place = std::source_location::current()) {
    return Delay(OwnerRef(owner), seconds, TweenCall(owner, method, place));
  }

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
  // Around the present value, which it has again at the end, also when it is killed. When two setters of one type swing
  // the same owner, the second completes the first.
  template <class Get, class Set>
  static Tween Shake(OwnerRef target, Get get, Set set, float seconds, Shaking how) {
    return Swing(std::move(target), std::move(get), std::move(set), seconds, ShakeOffsets(seconds, how));
  }
  template <class Get, class Set>
  static Tween Punch(OwnerRef target, Get get, Set set, Vec3 by, float seconds, int vibrato = 10,
                     float elasticity = 1) {
    return Swing(std::move(target), std::move(get), std::move(set), seconds,
                 PunchOffsets(by, seconds, vibrato, elasticity));
  }
  static Tween ShakePosition(SceneObject* object, float seconds, Shaking how);  // local
  static Tween ShakeRotation(SceneObject* object, float seconds, Shaking how);
  static Tween PunchScale(SceneObject* object, Vec3 by, float seconds, int vibrato = 10, float elasticity = 1);
  static Tween PunchPosition(SceneObject* object, Vec3 by, float seconds, int vibrato = 10, float elasticity = 1);

  // Ends tweens in sequences as well.
  static void Kill(TweenId targetOrId, bool complete = false);
  static void Kill(std::string_view name, int number, bool complete = false) { Kill(TweenId(name, number), complete); }
  static void KillAll();         // delayed calls too; no callback runs
  static void KillAllOfScene();  // as KillAll, but what survives scene changes moves on
  static int Count();
  static void Step(float scaledDelta, float unscaledDelta);

 private:
  // Through offsets of the value, evenly spread over the time.
  template <class Get, class Set>
  static Tween Swing(OwnerRef target, Get get, Set set, float seconds, std::vector<Vec3> offsets) {
    const std::type_info& value = typeid(Set);
    return Make(std::move(target), NewSwing(std::move(get), std::move(set), std::move(offsets), value), seconds)
        .Eased(Ease::Linear);
  }
  static std::unique_ptr<tween::Motion> NewSwing(std::function<Vec3()> get, std::function<void(Vec3)> set,
                                                 std::vector<Vec3> offsets, const std::type_info& value);
  static std::vector<Vec3> ShakeOffsets(float seconds, const Shaking& how);
  static std::vector<Vec3> PunchOffsets(Vec3 by, float seconds, int vibrato, float elasticity);
};

// Ends also when the tween is killed or its target goes.
inline auto WaitFor(Tween tween) {
  return WaitUntil([tween] { return tween.IsOver(); });
}

}  // namespace engine
