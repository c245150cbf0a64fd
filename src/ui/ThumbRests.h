#pragma once
#include <limits>

#include "engine/core/Time.h"

// Something opens by itself while the player's thumb is busy: what it does next still means what was there before.
// co_await engine::WaitUntil(ThumbRests()) goes on once no finger has come or gone for a quarter of a second, or for
// `rest`, and after `longest` seconds at the latest. After three seconds a player has seen what there is: from then on
// a calm thumb needn't stop before its tap counts, one tap a second say. A hasty one must, unless `longest` is over.
// What still lies under something else is told so in each frame: all these seconds begin when it can be seen.
//
// Where a button has just come to lie under the thumb that pressed another one, nothing there may be touched before it
// has paused: group->RestUntil(ThumbRests::AfterTaps()), or CustomPopup::AwaitThumb for all of a popup. Where a price
// follows another one, in real money or in its place, a tap a second never means it: AfterPrice.
class ThumbRests {
 public:
  static constexpr float kRest = 0.25f, kLongest = 1.2f;
  static constexpr float kEver = std::numeric_limits<float>::infinity();  // as `longest`: a hasty thumb never gets on
  explicit ThumbRests(float longest = kLongest, float rest = kRest);
  // For a thumb that was tapping before, and came down last at that time.
  static ThumbRests AfterTaps(double lastTap = engine::Time::UnscaledNow());
  static ThumbRests AfterPrice();           // the same, and only a pause of `kLongest` counts, however calmly he taps
  bool operator()(bool isCovered = false);  // call it once a frame

 private:
  float longest, rest;
  double end, quietEnd, seenEnd, calmEnd = 0;
};
