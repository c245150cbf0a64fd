#pragma once
#include "engine/device/Haptics.h"

// Knocks for the hand, unless the player has switched them off.
class HapticManager {
 public:
  static void PlayHapticPreset(engine::HapticPreset presetType);
};
