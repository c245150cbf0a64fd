#pragma once
#include "run/display/RunPopup.h"

// Asks before a run is given up, in the pause or instead of a revive.
class QuitPopup final : public RunPopup {
 public:
  void Quit();
  RECORD_OF(QuitPopup, RunPopup)
  ACTIONS_OF(QuitPopup, RunPopup, Quit)
};
