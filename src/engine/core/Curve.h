#pragma once
#include "engine/data/Record.h"

namespace engine {

// A designer's curve: keys by time, with the slope at which it comes and goes.
class Curve {
 public:
  struct Point {
    float time = 0, value = 0, in = 0, out = 0;
    RECORD(Point, time, value, in, out)
  };
  List<Point> keys;  // in the order of their times

  float At(float time) const;  // before the first and after the last key: the value of that key
  RECORD(Curve, keys)
};

}  // namespace engine
