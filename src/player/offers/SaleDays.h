#pragma once

// The days on which something that sells has opened by itself: one a day, and a few a week, or it becomes a nuisance.
class SaleDays {
 public:
  static bool IsFree();  // something may open today
  static void Count();   // the player has seen it
};
