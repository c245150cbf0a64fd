#pragma once
#include <cstdint>

namespace engine {

// The only source of time. Scaled time stands still in a paused run; unscaled time runs on; both have a delta of
// at most 0.1 s. Real time is never capped: server time, ad pacing and sound read it.
class Time {
 public:
  static float Delta();  // scaled, of this frame
  static float UnscaledDelta();
  static double Now();  // scaled seconds since the start
  static double UnscaledNow();
  static double RealNow();

  static float Scale();
  static void SetScale(float value);  // 0 or more
  static int64_t Frame();             // number of the present frame, from 1

  // The device's clock: microseconds since 1970 in UTC. Once set (by tests) it goes on with real time.
  static int64_t DeviceMicroseconds();
  static void SetDeviceMicroseconds(int64_t value);

  static void BeginFrame(double realDelta);
};

}  // namespace engine
