#pragma once
#include "engine/data/Enum.h"

// What the daily boss rush gives the hero, and what it puts in his way.
ENUM(GameplayBuff, Scholar, WeaponMaster, Attractive, Healthy, Mighty, Ninja, Tough, Light, count, None);
ENUM(GameplayDebuff, Sidekick, BigBoss, Doomed, OneShot, Run, SlowLearner, NoEscape, BulletHell, count, None);

// What the hero has for a while or as long as something lasts; the run shows a picture of each.
ENUM(BuffType, permaHp, permaSpeed, permaDamage, lowHp, highHp, stationary, avoidance, overwhelmed, haste, doubleDamage,
     doubleXp, overcharged);
