#pragma once
#include "run/spells/CastingSystem.h"

// Evolved spells with four orbs that circle the hero for the rest of the run.

namespace Forms {

CastingSystem::Form PulsingOrbs();

}  // namespace Forms

using PulsingOrbsActivationSystem = Casting<&Forms::PulsingOrbs>;
