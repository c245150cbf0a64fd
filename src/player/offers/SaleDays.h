#pragma once
#include "engine/data/Date.h"

// The days on which something that sells has opened by itself: one a day, and a few a week, or it becomes a nuisance.
class SaleDays {
 public:
  static engine::DateTime Today();  // the end of the present day, which begins with the daily gift
  static bool IsFree();             // something may open today
  static void Count();              // the player has seen it
};
