#pragma once
#include "run/ultimates/Ultimate.h"

// A wave of sound flies ahead of the hero, through all enemies. Bosses suffer most.
void FireSonicLance(GameEntity& ulti);

using SonicLanceActivationSystem = UltiActivation<&GameEntity::isUltiSonicLance, &FireSonicLance>;
