#pragma once
#include "run/spells/CastingSystem.h"

// Evolved spells that shoot at enemies.

namespace Forms {

CastingSystem::Form FrostfireBolt();
CastingSystem::Form Thunderbolt();
CastingSystem::Form FirelightBall();
CastingSystem::Form FreezingBarrage();
CastingSystem::Form LightningBarrage();
CastingSystem::Form FrostBarrage();
CastingSystem::Form DragonBolt();

}  // namespace Forms

using FrostfireBoltSystem = Casting<&Forms::FrostfireBolt>;
using ThunderboltSystem = Casting<&Forms::Thunderbolt>;
using FirelightBallActivationSystem = Casting<&Forms::FirelightBall>;
using FreezingBarrageSystem = Casting<&Forms::FreezingBarrage>;
using LightningBarrageSystem = Casting<&Forms::LightningBarrage>;
using FrostBarrageActivationSystem = Casting<&Forms::FrostBarrage>;
using DragonBoltActivationSystem = Casting<&Forms::DragonBolt>;
