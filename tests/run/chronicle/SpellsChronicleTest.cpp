/*
 * Arms one spell after another against a crowd and tells what it does: each active one at levels 0
 * and 5 and with too few enemies, then the evolved ones, then five weapons with their perks. They
 * share one run, so each fight ends by taking away the skill and what it left behind, or that
 * would show up in later fights.
 */
#include "engine/core/SceneObject.h"
#include "player/skills/EntityUtils.h"
#include "run/chronicle/ChronicleRun.h"
#include "run/flow/Perks.h"
#include "run/spells/AllSkills.h"
#include "run/spells/Spell.h"
#include "run/spells/SpellTrial.h"

using M = GameMatcher;

namespace {

// Each spell for a moment in the same kind of crowd.
class SpellsChronicleTest : public ChronicleRun {
 protected:
  SpellsChronicleTest() : ChronicleRun("spells") {
    KnowEverySpell();
    Begin();
  }

  void Fight(SkillType spell, int level) {
    const std::string name = engine::EnumName(spell);
    // A fight at level 5 names the one at level 0 as what it is like, so level 0 has to be told
    // first.
    Fight(spell, level, name + (level > 0 ? " at its last level" : ""), level > 0 ? name : "", 2.5f);
  }
  void Fight(SkillType spell, int level, const std::string& name, const std::string& like, float seconds) {
    // Set inside the lambda, so Tell has to run it before End follows the pointer.
    GameEntity* skill = nullptr;
    Tell(name, like, seconds, [&] {
      SendCrowd();
      skill = &SpellTrial::Arm(spell, level);
      // Only the fights with perks, told with 4 seconds, go on to the second crowd; the usual 2.5
      // stop here.
      if (seconds < 4) return;
      GoOn(4);
      SendCrowd();  // a second crowd
    });
    End(*skill);
  }

  // With fewer enemies than the spell could hit, and then with none.
  void FightFew(SkillType spell) {
    GameEntity* skill = nullptr;
    Tell(engine::EnumName(spell) + " with two enemies", "", 1.5f, [&] {
      for (const engine::Vec3 place : {engine::Vec3(0, 4, 0), {6, -3, 0}}) Send(Kind("Enemy"), place);
      skill = &SpellTrial::Arm(spell, 3);
      GoOn(1.5f);
      for (GameEntity* each : game.GetGroup(M::Enemy).Copy()) each->gettingDestroyed(true);
    });
    End(*skill);
  }

  void End(GameEntity& skill) {
    Disarm();
    for (GameEntity* each : game.GetGroup(M::Projectile).Copy()) each->gettingDestroyed(true);
    Step(2);  // some effects still ask the skill for its level
    if (!skill.isEvolveSkill()) return Forget(skill);
    // An evolved skill is only marked dead; its two sources are what is made unlearned again.
    skill.isDead(true);
    for (const int i : {0, 1}) Forget(Spell(skill).Source(i));
  }

  // The weapon with all perks of its kind of gear.
  void FightWithPerks(SkillType weapon, int kind) {
    // A value of 1 gives the perks and 0 takes them back. Where Find returns nothing for a tier,
    // it is skipped.
    const auto give = [&](float value) {
      for (const char* tier : {"_1", "_2", "_3"}) {
        const Perks::Give perk = Perks::Find("Weapon" + std::to_string(kind) + tier);
        if (perk) perk(game, value);
      }
    };
    give(1);
    Fight(weapon, 5, engine::EnumName(weapon) + " with its perks", "", 4);
    give(0);
  }

  static void Forget(GameEntity& skill) {
    skill.isEvolved(false);
    skill.RemoveLevel();
    if (skill.hasDamageMultiplier()) skill.RemoveDamageMultiplier();
    if (!skill.hasPhysicsGO()) return;
    // Objects around the hero would stay there and hurt.
    for (const engine::Ref<engine::SceneObject>& each : {skill.physicsGO().gameObject, skill.view().gameObject}) {
      each->Destroy();
    }
    // The loop above still reads the objects from these components, so they can go only now.
    skill.RemovePhysicsGO(), skill.RemovePhysicsPrefab(), skill.RemoveRigidbody(), skill.RemoveCollider();
    skill.RemoveView(), skill.RemoveVisual(), skill.RemoveVisualReferences(), skill.RemovePrefab();
    if (skill.hasLineRenderer()) skill.RemoveLineRenderer();
  }
};

TEST_F(SpellsChronicleTest, GoesOnAsBefore) {
  const AllSkills::Names all = AllSkills::OfDefinitions();
  for (const std::string& each : all.active) {
    const SkillType spell = EntityUtils::StringToSkillType(each);
    for (const int level : {0, 5}) Fight(spell, level);
    FightFew(spell);
  }
  for (const std::string& each : all.evolved) Fight(EntityUtils::StringToSkillType(each), 0);
  using enum SkillType;
  // Counts along with the list, so its order ties STAFF to Weapon1 and ELECTROBRIDGE to Weapon5.
  int kind = 1;
  for (const SkillType weapon : {STAFF, SPELLBOOK, SWORD, CHAKRAM, ELECTROBRIDGE}) FightWithPerks(weapon, kind++);
  chronicle.ExpectAsBefore();
}

}  // namespace
