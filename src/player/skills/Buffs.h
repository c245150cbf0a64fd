#pragma once
#include "engine/data/Enum.h"

// Rules of the daily boss rush, for and against the hero.
ENUM(GameplayBuff, Scholar, WeaponMaster, Attractive, Healthy, Mighty, Ninja, Tough, Light, count, None);
ENUM(GameplayDebuff, Sidekick, BigBoss, Doomed, OneShot, Run, SlowLearner, NoEscape, BulletHell, count, None);

// Temporary bonuses of the hero, which the run shows as pictures.
ENUM(BuffType, permaHp, permaSpeed, permaDamage, lowHp, highHp, stationary, avoidance, overwhelmed, haste, doubleDamage,
     doubleXp, overcharged);
