#pragma once
#include "player/skills/SkillTypes.h"

class GameEntity;

// Single spells in a crowd that never gets smaller. Needs a run to which nobody comes by himself.
namespace SpellTrial {

void BringAll();  // runs that begin now have all spells, on each stage

void Disarm();                                  // the hero: he casts no spells
GameEntity& Arm(SkillType spell, int level);    // with that one alone, whose skill it returns
GameEntity& Teach(SkillType spell, int level);  // him another one, too; an evolved one has all levels
// As large and strong as runs have it by the time of that level, or a horde: far more, who die at a touch.
// Tougher ones bear so many times as much.
void KeepCrowd(int level, bool isHorde = false, double toughness = 1);

}  // namespace SpellTrial
