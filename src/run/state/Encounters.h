#pragma once
#include "engine/data/Enum.h"

// What the map may lead to that an enemy drops once in a run.
ENUM(EncounterType, BLESSING, BOSS, GUARDIAN, count, none);
// What a shrine gives the hero.
ENUM(BlessingType, SPEED, LEVEL, HEALTH, DAMAGE, count);
