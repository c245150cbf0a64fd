#pragma once
#include "ecs/Entities.h"

// Gives a test's attack all components that the game's own attack of that kind has.
void HitAsOwn(GameEntity& attack);
