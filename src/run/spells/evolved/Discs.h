#pragma once
#include "run/spells/CastingSystem.h"

// Evolved spells whose discs hunt enemies for the rest of the run.

namespace Forms {

CastingSystem::Form Discnado();
CastingSystem::Form Meteorite();
CastingSystem::Form DiscOfChanneling();
CastingSystem::Form LightningOfDiscs();

}  // namespace Forms

using DiscnadoActivationSystem = Casting<&Forms::Discnado>;
using MeteoriteActivationSystem = Casting<&Forms::Meteorite>;
using DiscOfChannelingCreationSystem = Casting<&Forms::DiscOfChanneling>;
using DiscOfChannelingActivationSystem = Casting<&Forms::LightningOfDiscs>;
