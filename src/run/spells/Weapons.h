#pragma once
#include "run/spells/CastingSystem.h"

// Weapons that cast like spells. Each has a form and a line here, as in Spells.h.

namespace Forms {

CastingSystem::Form Sword();
CastingSystem::Form Chakram();
CastingSystem::Form Staff();

}  // namespace Forms

using SwordActivationSystem = Casting<&Forms::Sword>;
using ChakramActivationSystem = Casting<&Forms::Chakram>;
using StaffActivationSystem = Casting<&Forms::Staff>;
