#pragma once
#include "run/spells/CastingSystem.h"

// Evolved spells that shoot at somebody.

namespace Forms {

CastingSystem::Form FrostfireBolt();

}  // namespace Forms

using FrostfireBoltSystem = Casting<&Forms::FrostfireBolt>;
