#pragma once
#include "engine/device/Haptics.h"

namespace engine {
class SceneObject;
}

// A blow for the hand and the eye: it knocks, and what was hit shakes. No desktop has haptics, so neither goes without
// the other.
class Blow {
 public:
  // LightImpact, MediumImpact or HeavyImpact. `shaken` is what a popup or a panel shows, not just the thing that lands.
  static void Strike(engine::SceneObject& shaken, engine::HapticPreset how);
};
