#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Math.h"

// How the game looks at given moments, and what it is touched with meanwhile. Time goes by in steps of a sixtieth of a
// second whatever the machine does, so the same moments give the same pictures.
struct Moments {
  struct Touch {
    engine::Vec2 place;  // in a picture's pixels, from the upper left
    double time;
    std::optional<engine::Vec2> to;  // where the finger drags to; none: it only taps
  };
  std::vector<double> times;  // seconds from now on
  std::vector<Touch> touches;

  // Plays through all moments and draws them into one PNG, in reading order.
  void Draw(const std::string& path) const;
};
