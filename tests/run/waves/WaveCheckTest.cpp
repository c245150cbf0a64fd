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
  ChangeAsset("enemies/kinds/goblin.json", R"("cooldown": 3)", R"("cooldown": 0)");
  ChangeAsset("enemies/kinds/walker.json", R"("radius": 0.65)", R"("radius": 0)");
  ChangeAsset("stages/07.json", "kinds/elite-bear", "kinds/boss-moai");
  ChangeAsset("stages/08.json", R"("countMultiplier": )", R"("countMultiplier": 100)");
  std::string faults;
  for (const std::string& each : CheckWaves()) faults += each.substr(Folder().size() + 8) + "\n";
  for (const char* each : {"enemies/kinds/boss-demon.json: a boss needs two skills, not 1",
                           "enemies/kinds/vampire.json: RANGE4 needs a minionSo", "megaBossRef: he can't have BOUNCER",
                           "enemies/kinds/goblin.json: RANGE1 needs a cooldown",
                           "enemies/kinds/walker.json: its radius must be more than 0",
                           "stages/07.json: wave 9: 'enemies/kinds/boss-moai' can't be an elite",
                           "stages/08.json: wave 0: ", " enemies can't come",
                           "stages/07.json: wave 8: what it announces isn't what comes next",
                           "stages/07.json: wave 10: there is no enemy 'enemies/kinds/crap'",
                           "stages/07.json: wave 10: it has 1 bosses, not 0",
                           "stages/tutorial.json: wave 1: it needs 4 enemies for his first level"}) {
    EXPECT_NE(faults.find(each), std::string::npos) << each << "\nis not in\n" << faults;
  }
}
