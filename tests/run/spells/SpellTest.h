#pragma once
#include "engine/core/SceneObject.h"
#include "player/skills/SkillData.h"
#include "run/combat/CombatTest.h"
#include "run/spells/ActiveSkillLevelUpSystem.h"
#include "run/spells/SentObjects.h"

// Spells with numbers of their own: 10 damage, a cooldown of 2 seconds and so on. The hero's staff is at (0, 1, -2).
class SpellTest : public CombatTest {
 protected:
  SpellTest();

  ActiveSkillData& Define(SkillType type);  // defines the spell anew; change it before the skill gets a level
  GameEntity& AddSkill(SkillType type, int level = 0);  // the skill has its numbers after the next pass
  GameEntity& AddClose(float x, float y = 0);           // an enemy; name the nearest one first
  void ForgetClose();

  void Pass(int count = 1) {  // objects of spells act after all other systems of a test
    for (int i = 0; i < count; i++) CombatTest::Pass(), sent.Execute();
  }
  void PassAt(float seconds) {
    SetTime(seconds);
    Pass();
  }

  // A skill's objects: the visible ones, or those that wait to appear.
  std::vector<GameEntity*> Objects(SkillType type, bool isShown = true);
  size_t CountShown(SkillType type) { return Objects(type).size(); }
  size_t CountWaiting(SkillType type) { return Objects(type, false).size(); }
  // Ready to cast in the pass at 11 seconds.
  GameEntity& Learn(SkillType type, int projectiles);
  GameEntity& Fuse(SkillType type, const GameEntity& first, const GameEntity& second);  // both are learned
  static void GiveBody(GameEntity& object);  // adds body and look, as the systems of a run do

 private:
  SentObjects sent{Contexts::sharedInstance()};
};
