#pragma once
#include "engine/core/Time.h"

// What is looked at once a second, such as a clock that is shown: if (second.HasPassed()) ShowTime();
class EverySecond {
 public:
  bool HasPassed() {  // also the first time
    if (engine::Time::UnscaledNow() < next) return false;
    Restart();
    return true;
  }
  void Restart() { next = engine::Time::UnscaledNow() + 1; }  // it was looked at just now

 private:
  double next = 0;
};
