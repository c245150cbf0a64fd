#pragma once
#include "engine/core/SceneObject.h"
#include "player/skills/SkillData.h"
#include "run/combat/CombatTest.h"
#include "run/spells/ActiveSkillLevelUpSystem.h"

// Spells with numbers of their own: 10 damage, a cooldown of 2 seconds and so on. The hero's staff is at (0, 1, -2).
class SpellTest : public CombatTest {
 protected:
  SpellTest();

  ActiveSkillData& Define(SkillType type);              // anew; change it before the skill gets a level
  GameEntity& AddSkill(SkillType type, int level = 0);  // it has its statistics after the next pass of the systems
  GameEntity& AddClose(float x, float y = 0);           // an enemy; name the nearest one first
  void ForgetClose();

  // Of what a skill sent out: those that can be seen, or those that are still to come.
  std::vector<GameEntity*> Objects(SkillType type, bool isShown = true);
};
