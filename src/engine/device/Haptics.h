#pragma once
#include "engine/core/Event.h"
#include "engine/data/Enum.h"

namespace engine {

ENUM(HapticPreset, Selection, Success, Warning, Failure, LightImpact, MediumImpact, HeavyImpact, RigidImpact,
     SoftImpact);

// Short vibrations. No desktop has them: asking for one only tells who listens, and heeds the settings.
class Haptics {
 public:
  static bool AreThere() { return false; }
  static void Play(HapticPreset preset);
  static Event<HapticPreset>& OnPlay();
};

}  // namespace engine
