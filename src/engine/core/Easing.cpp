#include "engine/core/Easing.h"

#include <cmath>
#include <numbers>

#include "engine/core/Curve.h"

namespace engine {
namespace {

constexpr float kPi = std::numbers::pi_v<float>;

// The "in" form of each kind; "out" is its reverse, "in-out" plays both in a row.
float In(int kind, float t, float overshoot) {
  switch (kind) {
    case 0:
      return 1 - std::cos(t * kPi / 2);
    case 1:
      return t * t;
    case 2:
      return t * t * t;
    case 3:
      return t * t * t * t;
    case 4:
      return t <= 0 ? 0 : std::exp2(10 * (t - 1));
    default:
      return t * t * ((overshoot + 1) * t - overshoot);
  }
}

}  // namespace

float ApplyEase(Ease ease, float t, float overshoot) {
  if (ease == Ease::OutQuad) return t * (2 - t);
  if (ease <= Ease::Linear || ease > Ease::InOutBack) return t;  // data may hold any number
  if (t >= 1) return 1;                                          // exactly
  const int index = static_cast<int>(ease) - 1, kind = index / 3;
  switch (index % 3) {
    case 0:
      return In(kind, t, overshoot);
    case 1:
      return 1 - In(kind, 1 - t, overshoot);
    default:
      if (kind == 5) overshoot *= 1.525f;
      return t < 0.5f ? In(kind, t * 2, overshoot) / 2 : 1 - In(kind, 2 - t * 2, overshoot) / 2;
  }
}

float Curve::At(float time) const {
  if (keys.IsEmpty()) return 0;
  if (time <= keys[0].time) return keys[0].value;
  for (int i = 1; i < keys.Count(); i++) {
    const Point &from = keys[i - 1], &to = keys[i];
    if (time >= to.time) continue;
    const float width = to.time - from.time, t = (time - from.time) / width, t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * from.value + (t3 - 2 * t2 + t) * width * from.out + (3 * t2 - 2 * t3) * to.value +
           (t3 - t2) * width * to.in;
  }
  return keys.Last().value;
}

}  // namespace engine
