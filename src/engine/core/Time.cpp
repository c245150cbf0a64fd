#include "engine/core/Time.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <optional>
#include <string>

#include "engine/core/Error.h"
#include "engine/core/Static.h"

namespace engine {
namespace {

constexpr double kLongestDelta = 0.1;

struct Clocks {
  double delta = 0, unscaledDelta = 0;
  double now = 0, unscaledNow = 0, realNow = 0;
  float scale = 1;
  int64_t frame = 0;
  std::optional<int64_t> setDeviceTime;
  double setAt = 0;  // in real time
};
Static<Clocks> clocks;

// Recorded games bring any numbers: the clock stops at its last moment.
int64_t Later(int64_t time, double seconds) {
  constexpr double kLimit = 9e18;
  const double passed = std::min(std::max(0.0, seconds * 1e6), kLimit);
  int64_t sum;
  return __builtin_add_overflow(time, static_cast<int64_t>(passed), &sum) ? INT64_MAX : sum;
}

}  // namespace

float Time::Delta() { return static_cast<float>(clocks->delta); }
float Time::UnscaledDelta() { return static_cast<float>(clocks->unscaledDelta); }
double Time::Now() { return clocks->now; }
double Time::UnscaledNow() { return clocks->unscaledNow; }
double Time::RealNow() { return clocks->realNow; }
float Time::Scale() { return clocks->scale; }
int64_t Time::Frame() { return clocks->frame; }

void Time::SetScale(float value) {
  if (!(value >= 0) || std::isinf(value)) throw Error("the time scale must be 0 or more, not " + std::to_string(value));
  clocks->scale = value;
}

int64_t Time::DeviceMicroseconds() {
  if (clocks->setDeviceTime) return Later(*clocks->setDeviceTime, clocks->realNow - clocks->setAt);
  return std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::system_clock::now().time_since_epoch())
      .count();
}

void Time::SetDeviceMicroseconds(int64_t value) {
  clocks->setDeviceTime = value;
  clocks->setAt = clocks->realNow;
}

void Time::BeginFrame(double realDelta) {
  realDelta = std::max(0.0, realDelta);
  clocks->frame++;
  clocks->realNow += realDelta;
  clocks->unscaledDelta = std::min(realDelta, kLongestDelta);
  clocks->unscaledNow += clocks->unscaledDelta;
  clocks->delta = clocks->unscaledDelta * clocks->scale;
  clocks->now += clocks->delta;
}

}  // namespace engine
