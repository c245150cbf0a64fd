#pragma once
#include "engine/data/Enum.h"

// What the component PowerupType holds; stored runs keep these numbers. The first, a level of the hero's weapon, comes
// in the boss rush alone, which isn't stored.
ENUM(PowerupKind, MainSkill, Gold, Health, Magnet, Freeze, Berserk, DoubleDamage, DoubleXP);
