#pragma once
#include "player/heroes/HeroSettings.h"

// The change among the heroes that raises the player's attack most: who should fight, and with whose levels. All
// heroes' levels cost the same and are paid back, so they can be moved.
struct HeroAdvice {
  HeroType who, from;  // the same: he is stronger as he is
  int gain = 0;        // percent of the player's attack today; 0: nothing would raise it

  bool MovesLevels() const { return from != who; }
  static HeroAdvice Best();
};
