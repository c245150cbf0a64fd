#include "TestGame.h"
#include "run/waves/WaveCheck.h"

class WaveCheckTest : public TestGame {};

TEST_F(WaveCheckTest, TellsWhatWouldSpoilARun) {
  for (const std::string& each : CheckWaves()) ADD_FAILURE() << each;
  ChangeAsset("stages/waves/roles.json", R"("preElite": true)", R"("preHorde": true)");
  ChangeAsset("stages/waves/usual.json", R"("crab":)", R"("boss-skull": 1, "crap":)");
  ChangeAsset("stages/tutorial.json", "[6]", "[3]");
  ChangeAsset("enemies/kinds/boss-demon.json", R"("skills": ["LASER", )", R"("skills": [)");
  ChangeAsset("enemies/kinds/vampire.json", R"(, "minionSo": "enemies/kinds/small-bat")", "");
  ChangeAsset("enemies/kinds/mega-boss.json", R"("CHASER")", R"("BOUNCER")");
  std::string faults;
  for (const std::string& each : CheckWaves()) faults += each.substr(Folder().size() + 8) + "\n";
  for (const char* each : {"enemies/kinds/boss-demon.json: a boss needs two skills, not 1",
                           "enemies/kinds/vampire.json: RANGE4 needs a minionSo", "megaBossRef: he can't have BOUNCER",
                           "stages/07.json: wave 8: what it announces isn't what comes next",
                           "stages/07.json: wave 10: there is no enemy 'enemies/kinds/crap'",
                           "stages/07.json: wave 10: it has 1 bosses, not 0",
                           "stages/tutorial.json: wave 1: it needs 4 enemies for his first level"}) {
    EXPECT_NE(faults.find(each), std::string::npos) << each << "\nis not in\n" << faults;
  }
}
