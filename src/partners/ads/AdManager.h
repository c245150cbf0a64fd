#pragma once
#include "engine/core/Event.h"
#include "engine/core/Static.h"

// Adverts that pay a reward. None is shown yet.
class AdManager {
 public:
  static inline engine::Static<engine::Event<>> RewardedStateChanged;  // another kind may be next
  static bool IsInterstitial() { return false; }                       // the next one can't be asked for by placement
};
