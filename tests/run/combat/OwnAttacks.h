#pragma once
#include "ecs/Entities.h"

// A test names an attack by its marks. This gives it all that the game's own such attacks hit by, as they are sent out.
void HitAsOwn(GameEntity& attack);
