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
    const std::string name = engine::EnumName(spell);
    Tell(name + (level > 0 ? " at its last level" : ""), level > 0 ? name : "", 2.5f, [&] {
      SendCrowd();
      skill = &SpellTrial::Arm(spell, level);
    });
    Disarm();
    if (!skill->isEvolveSkill()) return Forget(*skill);
    skill->isDead(true);
    for (const int i : {0, 1}) Forget(Spell(*skill).Source(i));
  }

  static void Forget(GameEntity& skill) {
    skill.isEvolved(false);
    skill.RemoveLevel();
    if (skill.hasDamageMultiplier()) skill.RemoveDamageMultiplier();
    if (!skill.hasPhysicsGO()) return;
    // What is around him itself would stay there, and hurt.
    for (const engine::Ref<engine::SceneObject>& each : {skill.physicsGO().gameObject, skill.view().gameObject}) {
      each->Destroy();
    }
    skill.RemovePhysicsGO(), skill.RemovePhysicsPrefab(), skill.RemoveRigidbody(), skill.RemoveCollider();
    skill.RemoveView(), skill.RemoveVisual(), skill.RemovePrefab();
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
