#include "TestGame.h"
#include "engine/content/Assets.h"
#include "engine/data/Files.h"
#include "run/flow/RunCheck.h"

class RunCheckTest : public TestGame {
 protected:
  void Change(const std::string& path, const std::string& from, const std::string& to) {
    std::string text = engine::Files::Read(Folder() + "/assets/" + path).value();
    const size_t place = text.find(from);
    ASSERT_NE(place, std::string::npos);
    WriteAsset(path, text.replace(place, from.size(), to));
  }
};

TEST_F(RunCheckTest, NamesSkillsWithoutOneDefinitionAndWeaponsThatNobodyHolds) {
  EXPECT_TRUE(CheckRuns().empty());
  std::filesystem::copy(engine::Assets::Folder(), Folder() + "/assets", std::filesystem::copy_options::recursive);
  Change("settings/game.json", "skills/Tornado", "skills/Frostbolt");
  Change("skills/MaxHP.json", "\"MaxHP\"", "\"MaxHp\"");
  Change("heroes/run/hero.json", ", \"RizedevideHolder\"]", "]");
  std::string faults;
  for (const std::string& each : CheckRuns()) faults += each.substr(Folder().size() + 8) + "\n";
  for (const char* each : {"settings/game.json: SkillDataRefs: 2 of its skills have the id 'Frostbolt', not one",
                           "settings/game.json: SkillDataRefs: 0 of its skills have the id 'Tornado', not one",
                           "settings/game.json: PassiveSkillDataRefs: 0 of its skills have the id 'MaxHP', not one",
                           "heroes/run/zada.json: HeroController.weapons: there are 5 holders, not 6"}) {
    EXPECT_NE(faults.find(each), std::string::npos) << each << "\nis not in\n" << faults;
  }
}
