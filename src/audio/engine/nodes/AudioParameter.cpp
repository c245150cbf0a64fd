/*
 * Compares curves key by key for the parameter types that hold one, and reads and writes ranges as
 * JSON.
 */
#include "audio/engine/nodes/AudioParameter.h"

#include "engine/data/Json.h"

namespace quellon::audio {

bool AreEqual(const engine::Curve& a, const engine::Curve& b) {
  using Point = engine::Curve::Point;
  // Curves with different numbers of keys are unequal; times, values and tangents must match
  // exactly.
  return std::equal(a.keys.begin(), a.keys.end(), b.keys.begin(), b.keys.end(), [](const Point& one, const Point& two) {
    return one.time == two.time && one.value == two.value && one.in == two.in && one.out == two.out;
  });
}

bool AudioRolloff::operator==(const AudioRolloff& other) const {
  return AudioRolloffMode == other.AudioRolloffMode && AreEqual(CustomCurve, other.CustomCurve);
}
bool AudioSourceCurve::operator==(const AudioSourceCurve& other) const {
  return Disabled == other.Disabled && AreEqual(CustomCurve, other.CustomCurve);
}

void ReadJson(const engine::Json& from, Range& range) {
  engine::Vec2 ends(0);
  if (from.IsNumber()) {
    ends = engine::Vec2(static_cast<float>(from.AsNumber()));
  } else {
    engine::ReadJson(from, ends);
  }
  // The constructor sorts the ends, so 1.1 and 0.9 become 0.9 to 1.1; a single number fills both.
  range = {ends.x, ends.y};
}
void WriteJson(const Range& range, engine::Json& to) {
  engine::WriteJson(engine::Vec2(range.LowerBound, range.UpperBound), to);
}

}  // namespace quellon::audio
