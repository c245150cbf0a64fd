#pragma once

// Something opens by itself while the player's thumb is busy: what it does next still means what was there before.
// co_await engine::WaitUntil(ThumbRests()) goes on once no finger has come or gone for a quarter of a second, or for
// `rest`, and after `longest` seconds at the latest.
class ThumbRests {
 public:
  static constexpr float kRest = 0.25f, kLongest = 1.2f;
  explicit ThumbRests(float longest = kLongest, float rest = kRest);
  // For a thumb that was tapping before, and came down last at that time. However slowly it taps, it has to stop first.
  static ThumbRests AfterTaps(double lastTap);
  bool operator()();  // call it once a frame

 private:
  float rest;
  double end, quietEnd;
};
