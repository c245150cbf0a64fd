#pragma once

// Something opens by itself while the player's thumb is busy: what it does next still means what was there before.
// co_await engine::WaitUntil(ThumbRests()) goes on once no finger has come or gone for a quarter of a second, and after
// `longest` seconds at the latest.
class ThumbRests {
 public:
  static constexpr float kRest = 0.25f, kLongest = 1.2f;
  explicit ThumbRests(float longest = kLongest);
  bool operator()();  // call it once a frame

 private:
  double end, quietEnd;
};
