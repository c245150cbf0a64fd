#pragma once

// What a hero begins a run with: filled from gear, talents and the heroes' bonuses.
struct BaseStats {
  double attackPower = 0, maxHealth = 0;
  float movementSpeed = 0, dodge = 0, cooldownReduction = 0, damageReduction = 0, healthRegen = 0, lootRadius = 0,
        xpMultiplier = 0, critChance = 0;  // chances and reductions in percentage points
};
