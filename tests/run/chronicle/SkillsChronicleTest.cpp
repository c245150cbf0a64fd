/*
 * Describes the skill entities of a new run, then learns each passive skill six times and tells
 * what follows from each step. The comparison comes last, when all is told.
 */
#include "player/skills/EntityUtils.h"
#include "run/chronicle/ChronicleRun.h"
#include "run/spells/AllSkills.h"
#include "run/spells/SkillDraw.h"

using M = GameMatcher;

namespace {

// All skills, and the bonuses of passive ones.
class SkillsChronicleTest : public ChronicleRun {
 protected:
  SkillsChronicleTest() : ChronicleRun("skills") {
    KnowEverySpell();
    Begin();
  }
};

TEST_F(SkillsChronicleTest, GoesOnAsBefore) {
  chronicle.Begin("all there are");
  for (const GameEntity* each : game.GetGroup(M::AnyOf({M::Skill, M::EvolveSkill, M::InitialSkill})).All()) {
    chronicle.Describe(each->name().value, *each);
  }
  chronicle.End();
  for (const std::string& each : AllSkills::OfDefinitions().passive) {
    GameEntity& skill = *game.GetGroup(*EntityUtils::SkillNameToGameMatcher(each)).Single();
    // Nothing is undone between rounds, so each starts from what the former left, also for the
    // next passive.
    for (int level = 1; level <= 6; level++) {
      Tell(each + " " + std::to_string(level), "", 0.1f, [&] { SkillDraw::Learn(skill); });
    }
  }
  chronicle.ExpectAsBefore();
}

}  // namespace
