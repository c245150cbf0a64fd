/*
 * Breaks the files of several bosses on purpose and compares the full report of CheckBosses, after
 * making sure that the untouched files have no faults.
 */
#include "TestGame.h"
#include "audio/game/SoundCheck.h"
#include "run/bosses/BossCheck.h"

class BossCheckTest : public TestGame {};

TEST_F(BossCheckTest, TellsWhatABossLeavesOut) {
  EXPECT_TRUE(CheckSounds().empty());
  for (const std::string& each : CheckBosses()) ADD_FAILURE() << each;
  ChangeAsset("enemies/kinds/boss-clock.json", R"("size": [0.85, )", R"("size": [0, )");  // makes a part invisible
  ChangeAsset("enemies/kinds/boss-demon.json", R"("turn": 25, )", "");
  ChangeAsset("enemies/kinds/boss-mammoth.json", R"("ring": { "shots": 8, )", R"("ring": { )");
  // The boss now lists a skill for which his file holds no values, and the kind that inherits from
  // him reports the same fault.
  ChangeAsset("enemies/kinds/boss-moai.json", R"("SMASH"])", R"("SWARM"])");
  ChangeAsset("enemies/kinds/boss-skull.json", "gp_boss_call", "gp_boss_cold");
  ChangeAsset("enemies/kinds/boss-t-rex.json", R"("basicAttack": "MINIGUN", )", "");  // without one he only has skills
  std::string faults;
  // Cuts off the folder and the eight characters after it, so that the text doesn't depend on
  // where the test runs.
  for (const std::string& each : CheckBosses()) faults += each.substr(Folder().size() + 8) + "\n";
  // Six changes give six lines: the moai's counts twice, the missing basic attack not at all. The
  // order of the lines matters too.
  EXPECT_EQ(faults,
            "enemies/kinds/boss-clock.json: attacks.SHOTGUN.size must be more than 0\n"
            "enemies/kinds/boss-demon.json: attacks.LASER.turn is missing\n"
            "enemies/kinds/boss-mammoth.json: attacks.CIRCULARPROJECTILES.ring.shots is missing\n"
            "enemies/kinds/boss-moai.json: attacks.SWARM is missing\n"
            "enemies/kinds/boss-moai-first.json: attacks.SWARM is missing\n"  // this kind inherits from boss-moai
            "enemies/kinds/boss-skull.json: attacks.SWARM.sound: no sound answers 'gp_boss_cold'\n");
}
