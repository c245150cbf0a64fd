#pragma once
#include <string>

#include "engine/data/Record.h"
#include "player/skills/SkillTypes.h"

// What a playable character is better at, in percent unless it is a number of its own.
struct CharacterData {
  std::string prefabName, physicsPrefabName;
  float cooldownReductionPercentage = 0, damageBuffPercentage = 0, damageBuffArcanePercentage = 0,
        damageBuffFirePercentage = 0, damageBuffFrostPercentage = 0, damageBuffLightningPercentage = 0,
        damageReductionPercentage = 0, dodgePercentage = 0, hpRegen = 0, lootRadiusPercentage = 0, maxHealth = 0,
        movementSpeedPercentage = 0, xpGainPercentage = 0;
  int extraLives = 0;
  SkillType skillType = SkillType::count;

  RECORD(CharacterData, prefabName, physicsPrefabName, cooldownReductionPercentage, damageBuffPercentage,
         damageBuffArcanePercentage, damageBuffFirePercentage, damageBuffFrostPercentage, damageBuffLightningPercentage,
         damageReductionPercentage, dodgePercentage, hpRegen, lootRadiusPercentage, maxHealth, movementSpeedPercentage,
         xpGainPercentage, extraLives, skillType)
};
