#include "engine/core/SceneObject.h"
#include "player/skills/EntityUtils.h"
#include "run/chronicle/ChronicleRun.h"
#include "run/spells/AllSkills.h"
#include "run/spells/Spell.h"
#include "run/spells/SpellTrial.h"

using M = GameMatcher;

namespace {

// Each spell for a moment in the same crowd.
class SpellsChronicleTest : public ChronicleRun {
 protected:
  SpellsChronicleTest() : ChronicleRun("spells") {
    KnowEverySpell();
    Begin();
  }

  void Fight(SkillType spell, int level) {
    GameEntity* skill = nullptr;
    const auto show = [&](bool isShown) {  // what is around him hurts by itself
      if (skill->hasPhysicsGO()) skill->physicsGO().gameObject->SetActive(isShown);
    };
    const std::string name = engine::EnumName(spell);
    Tell(name + (level > 0 ? " at its last level" : ""), level > 0 ? name : "", 2.5f, [&] {
      SendCrowd();
      skill = &SpellTrial::Arm(spell, level);
      show(true);
    });
    Disarm();
    show(false);
    if (!skill->isEvolveSkill()) return;
    skill->isDead(true);
    for (const int i : {0, 1}) Spell(*skill).Source(i).isEvolved(false);
  }
};

TEST_F(SpellsChronicleTest, GoesOnAsBefore) {
  const AllSkills::Names all = AllSkills::OfDefinitions();
  for (const std::string& each : all.active) {
    const SkillType spell = EntityUtils::StringToSkillType(each);
    for (const int level : {0, 5}) Fight(spell, level);
  }
  for (const std::string& each : all.evolved) Fight(EntityUtils::StringToSkillType(each), 0);
  chronicle.ExpectAsBefore();
}

}  // namespace
