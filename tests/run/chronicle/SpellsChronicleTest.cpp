#include "engine/core/SceneObject.h"
#include "player/skills/EntityUtils.h"
#include "run/chronicle/ChronicleRun.h"
#include "run/spells/AllSkills.h"
#include "run/spells/Spell.h"
#include "run/spells/SpellTrial.h"
#include "run/state/GameConfigData.h"

using engine::List;
using M = GameMatcher;

namespace {

// Each spell for a moment in the same crowd.
class SpellsChronicleTest : public ChronicleRun {
 protected:
  SpellsChronicleTest() : ChronicleRun("spells") {
    KnowEverySpell();
    Begin();
    SetNumbers();
  }

  static void SetNumbers() {
    auto& config = *Contexts::sharedInstance().config.gameConfig().value;
    for (const auto& [id, shipped] : config.activeSkillDatas) {
      const auto data = std::make_shared<ActiveSkillData>(*shipped);
      data->knockback = 1, data->radius = 3;
      data->baseDamage = 10, data->baseCooldown = 1, data->baseSize = 1, data->baseDuration = 1, data->baseSpeed = 12;
      data->baseProjectileCount = 2, data->basePierceCount = 2;
      data->upgrades = {{6, SkillUpgradeType::ProjectileCount, 2}, {6, SkillUpgradeType::Size, 50}};
      data->critChance = {0, 0, 0, 0, 0, 100};
      data->UpdateData();
      config.activeSkillDatas[id] = data;
    }
    for (const auto& [id, shipped] : config.evolveSkillDatas) {
      const auto data = std::make_shared<EvolveSkillData>(*shipped);
      data->strength = data->secondStrength = 1;
      config.evolveSkillDatas[id] = data;
    }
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
