#pragma once
#include "engine/device/Haptics.h"

// Vibrates the device, unless the player has switched that off.
class HapticManager {
 public:
  static void PlayHapticPreset(engine::HapticPreset presetType);
};
