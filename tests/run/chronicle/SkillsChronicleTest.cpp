#include "player/skills/EntityUtils.h"
#include "run/chronicle/ChronicleRun.h"
#include "run/spells/AllSkills.h"
#include "run/state/GameConfigData.h"

namespace {

// What each skill that casts nothing gives the hero, at its first level, a middle one and the last.
class SkillsChronicleTest : public ChronicleRun {
 protected:
  SkillsChronicleTest() : ChronicleRun("skills") {
    KnowEverySpell();
    Begin();
    auto& all = Contexts::sharedInstance().config.gameConfig().value->passiveSkillDatas;
    for (const auto& [id, shipped] : all) {
      const auto data = std::make_shared<PassiveSkillData>(*shipped);
      data->value = {10, 20, 30, 40, 50, 60};
      all[id] = data;
    }
  }
};

TEST_F(SkillsChronicleTest, GoesOnAsBefore) {
  for (const std::string& each : AllSkills::OfDefinitions().passive) {
    GameEntity& skill = *game.GetGroup(*EntityUtils::SkillNameToGameMatcher(each)).Single();
    for (const int level : {0, 2, 5}) {
      Tell(each + " " + std::to_string(level + 1), "", 0.2f, [&] { skill.ReplaceLevel(level); });
    }
  }
  chronicle.ExpectAsBefore();
}

}  // namespace
