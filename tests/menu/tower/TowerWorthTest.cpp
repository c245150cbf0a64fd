/*
 * Loads the towers that take turns in the calendar, works out for a player on stage 15 what
 * climbing each is worth, and holds that against a fixed bundle of rewards. The one test goes
 * through them all: it checks the config first, then prints the numbers, then compares them, so a
 * tower that fails has its figures above the failure.
 */
#include <cstdio>

#include "engine/content/Assets.h"
#include "engine/data/ToJson.h"
#include "partners/brennet/EventRhythm.h"
#include "player/PlayerTest.h"
#include "player/economy/sources/TowerWorth.h"

namespace {

// What a climb of each tower in the calendar is worth, printed for designers:
// build/develop/tests --gtest_filter='TowerWorthTest.*'
class TowerWorthTest : public PlayerTest {
 protected:
  static constexpr int kStage = 15;
  static std::vector<TowerWorth::ConfigData> Towers() {
    const auto rhythm = engine::Assets::Load<brennet::EventRhythm>("services/events/tower");
    std::vector<TowerWorth::ConfigData> towers;
    // Only the first list of turns is walked, in its order.
    for (int i = 0; i < rhythm->turns[0].Count(); i++) {
      towers.push_back(engine::FromJson<TowerWorth::ConfigData>(rhythm->ConfigOf(i)));
    }
    return towers;
  }
  static void Print(const TowerWorth::ConfigData& tower, const TowerWorth& worth, double allowed) {
    // Brief runs leave out the text; the checks still run.
    if (testing::FLAGS_gtest_brief) return;
    std::printf("%s: %d floors\n", tower.addressableKey.c_str(), tower.floors.Count());
    std::printf("  never pays, goes home at the best moment: worth %.0f gems, of %.0f allowed. Home with", worth.best,
                allowed);
    for (const double sum : worth.homeFrom) std::printf(" %.0f", sum);
    std::printf("\n  pays at each trap up to the top: %.0f gems for %.1f traps, and wins %.0f\n", worth.payer.paid,
                worth.payer.traps, worth.payer.won);
    std::printf("  most gems by the best plan: %.1f, without paying %.1f\n", worth.MostGems(true),
                worth.MostGems(false));
    std::printf("  reaches the top without paying: %.1f of 100. First trap on floors 4 to 8: %.0f of 100\n",
                worth.TopChance() * 100, worth.FirstTrapChance(4, 8) * 100);
  }
};

TEST_F(TowerWorthTest, EachTowerIsWorthItsClimb) {
  const double allowed = TowerWorth::Worth({.gem = 3, .silverKey = 2, .heroSmallKey = 1}, kStage);
  for (const auto& tower : Towers()) {
    SCOPED_TRACE(tower.addressableKey);
    tower.CheckConfig();
    tower.CheckContent();
    const TowerWorth worth(tower, kStage);
    Print(tower, worth, allowed);
    // Within a third either way: were 90 gems allowed, a best plan worth 60 to 120 would pass.
    EXPECT_NEAR(worth.best, allowed, allowed / 3);
    EXPECT_GT(worth.payer.paid, worth.payer.won);
    // The best plan may gain half a gem at most by paying, or gems could be made out of gems.
    EXPECT_NEAR(worth.MostGems(true), worth.MostGems(false), 0.5) << "paying makes gems";
    // Chances are parts of one here: between 1 and 3 climbs of 100 reach the top unpaid.
    EXPECT_GE(worth.TopChance(), 0.01);
    EXPECT_LE(worth.TopChance(), 0.03);
    EXPECT_GT(worth.FirstTrapChance(4, 8), 0.5);
  }
}

}  // namespace
