#pragma once
#include "player/skills/SkillTypes.h"

class GameEntity;

// Tries out single spells in a crowd that never gets smaller. Needs a run in which no enemies come by themselves.
namespace SpellTrial {

void BringAll();  // from now on new runs have all spells, on each stage

void Disarm();                                  // takes all spells from the hero
GameEntity& Arm(SkillType spell, int level);    // gives the hero this spell alone, and returns its skill
GameEntity& Teach(SkillType spell, int level);  // gives the hero another spell; an evolved one has all its levels
// Refills the crowd. It is as large and strong as in a run in which a spell has that level; a horde has far more
// enemies, which die at a touch. `toughness` multiplies their health.
void KeepCrowd(int level, bool isHorde = false, double toughness = 1);

}  // namespace SpellTrial
