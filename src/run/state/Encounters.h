#pragma once
#include "engine/data/Enum.h"

// What may come up once in a run, behind the map that an elite drops.
ENUM(EncounterType, BLESSING, BOSS, GUARDIAN, count, none);
// What a shrine gives the hero.
ENUM(BlessingType, SPEED, LEVEL, HEALTH, DAMAGE, count);
