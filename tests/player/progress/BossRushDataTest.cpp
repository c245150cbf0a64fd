/*
 * Plays the daily boss rush with a small reward table and a server time that the tests set, and
 * checks when days change, what tries cost and what victories pay. Configure writes changed values
 * into the settings and has the rush load them, Be sets the time, and TryInitialize then begins a
 * day if one is due. A victory is noted by Pass and paid by TryClaim, or by
 * TryGainUnclaimedRewards once its day is over. A change of time has no effect on the day's record
 * until TryInitialize is called.
 */
#include <map>

#include "base/time/ServerTimeController.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/data/Json.h"
#include "player/PlayerTest.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/items/ItemKinds.h"
#include "player/progress/BossRushData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/FeatureUnlockData.h"

using engine::DateTime;
using engine::Json;

namespace {

// Index of the difficulty in the lists of rewards, tries, gem tries and claims.
constexpr int kNormal = 0, kExtreme = 1;

// Each difficulty and each chest gives another number of gems.
constexpr const char* kRewards = R"({ "refreshTime": 6, "normalModeRewards": [{ "gem": 1 }],
  "extremeModeRewards": [{ "gem": 10 }], "chestRewards": [[{ "gem": 100 }, { "gem": 200 }, { "gem": 300 }], [{ "gem": 5000 }, { "gem": 5000 }, { "gem": 5000 }]],
  "monthFinalRewards": [{ "gem": 1000 }, { "gem": 9000 }], "normalGemCosts": [10, 20], "extremeGemCosts": [30],
  "normalEnergyCost": 1, "extremeEnergyCost": 2, "energyTopUpAmount": 2 })";

// Starts on a day that has already begun, with the feature known to the player, as TryInitialize
// refuses without that.
class BossRushDataTest : public PlayerTest {
 protected:
  BossRushDataTest() {
    Configure(kRewards);
    Saved<FeatureUnlockData>().newFeaturePopupDailyModeComplete = true;
    Be(Noon());
    Rush().TryInitialize(false);
  }
  // Replaces the named keys and keeps the others. Changes add up, since each call starts from the
  // text that the last one left, and they count once LoadRemoteData has run.
  static void Configure(const char* changes) {
    std::optional<std::string>& text = orvell::OrvellFramework::Settings().bossRushConfig;
    Json config = Json::Parse(*text);
    const Json values = Json::Parse(changes);
    for (const auto& [key, value] : values.AsObject()) config.Set(key, value);
    text = config.ToText();
    Rush().LoadRemoteData();
  }
  static void Be(DateTime now) { ServerTimeController::SetServerTime(now.ToUtc()); }
  static DateTime Noon() { return DateTime::Of(2026, 12, 25, 12, 0, 0, engine::DateKind::Local); }
  // The next change of day after Noon: 26 December at 6 o'clock local time, the hour that
  // refreshTime gives in kRewards.
  static DateTime Reset() { return Noon().Date().AddDays(1).AddHours(6); }
  static BossRushData& Rush() { return Saved<BossRushData>(); }
  static float Gems() { return Saved<CurrencyData>().gem; }
  static float& Energy() { return Saved<SecondaryCurrencyData>().bossRushEnergy; }
  static void Win(int index) {
    Rush().Pass(index);
    Rush().TryClaim(index);
  }
};

TEST_F(BossRushDataTest, ADayBeginsAtItsHour) {
  const auto dayAt = [](int month, int day, int hour, int minute) {
    return Rush().GetDay(DateTime::Of(2027, month, day, hour, minute));
  };
  // The number is the day plus 31 times the month. One minute before six it is still 28 February,
  // 28 + 62 = 90, and at six it is 1 March, 1 + 93 = 94. Numbers may have gaps but must differ
  // within a year.
  EXPECT_EQ(dayAt(3, 1, 5, 59), 28 + 31 * 2);
  EXPECT_EQ(dayAt(3, 1, 6, 0), 1 + 31 * 3);
  const int day = Rush().day;
  Be(Reset().AddSeconds(-1));
  EXPECT_FALSE(Rush().IsNewDay() || Rush().TryInitialize(false));
  EXPECT_NEAR(Rush().GetRemainingTime().TotalSeconds(), 1, 0.1);
  Be(Reset());
  EXPECT_TRUE(Rush().IsNewDay());
  EXPECT_TRUE(Rush().TryInitialize(false));
  // From 25 to 26 December, so 397 becomes 398. Within a month the numbers have no gaps.
  EXPECT_EQ(Rush().day, day + 1);
  EXPECT_FALSE(Rush().TryInitialize(false));
}

TEST_F(BossRushDataTest, NoDayComesBeforeItsTime) {
  Be(Reset());
  ServerTimeController::ForgetServerTime();
  EXPECT_FALSE(Rush().TryInitialize(false)) << "nobody vouches for the clock";
  Be(Reset());
  Saved<FeatureUnlockData>().newFeaturePopupDailyModeComplete = false;
  // The argument true doesn't help either while the feature is unknown, nor below when the rush is
  // disabled.
  EXPECT_FALSE(Rush().TryInitialize(false) || Rush().TryInitialize(true)) << "he doesn't know it yet";
  Saved<FeatureUnlockData>().newFeaturePopupDailyModeComplete = true;
  Configure(R"({ "enabled": false })");
  EXPECT_FALSE(Rush().TryInitialize(true));
}

// The seeds of the days follow each other. "New boss in 00:01" is a promise.
TEST_F(BossRushDataTest, AYearIsFairAndHasNoPattern) {
  std::map<int, int> stages, buffs, debuffs, steps;
  int before = Rush().stage;
  constexpr int kYear = 365;
  for (int day = 0; day < kYear; day++) {
    Be(Reset().AddDays(day));
    ASSERT_TRUE(Rush().TryInitialize(false));
    EXPECT_NE(Rush().stage, before) << "the same boss as on the day before, " << Reset().AddDays(day).ToIso();
    stages[Rush().stage]++, buffs[static_cast<int>(Rush().buff)]++, debuffs[static_cast<int>(Rush().debuff)]++;
    // Counts how far the stage moves, in a circle of 11: from 9 to 2 it is (2 - 9 + 11) % 11 = 4.
    // A step of 0 would be the same boss again, so ten kinds remain.
    steps[(Rush().stage - before + 11) % 11]++;
    before = Rush().stage;
  }
  const auto expectFair = [](const std::map<int, int>& counts, size_t kinds, const char* what) {
    EXPECT_EQ(counts.size(), kinds) << what;
    const double usual = static_cast<double>(kYear) / static_cast<double>(kinds);
    // For 11 stages 365 days give about 33 each, so with 55 percent to either side 15 to 51 days
    // pass.
    for (const auto& [kind, count] : counts) EXPECT_NEAR(count, usual, 0.55 * usual) << what << " " << kind;
  };
  expectFair(stages, 11, "stage");
  expectFair(buffs, 8, "buff");
  expectFair(debuffs, 8, "debuff");
  expectFair(steps, 10, "from one stage to the next");
}

TEST_F(BossRushDataTest, WhatATryCosts) {
  // Energy starts at 2 and the extreme try takes both. The normal tries then cost 10 and 20 gems,
  // so 45 becomes 35 and 15. The last would cost 20 again, can't be paid and takes nothing.
  Saved<CurrencyData>().gem = 45;
  const struct {
    int index;
    float energy, gems;
  } tries[]{
      {kExtreme, 0, 45}, {kNormal, 0, 35}, {kNormal, 0, 15}, {kNormal, 0, 15}};  // the last one is begun by cheats
  EXPECT_EQ(Energy(), 2);
  for (const auto& [index, energy, gems] : tries) {
    // PayTry has no argument; it learns the difficulty from this static field, which must be set
    // before.
    BossRushData::difficulty = index;
    Rush().PayTry();
    EXPECT_EQ(Energy(), energy);
    EXPECT_EQ(Gems(), gems);
  }
  // The unpaid try counts as a try but not as one for gems: three normal ones, two of them paid.
  EXPECT_EQ(Rush().tries, (std::array{3, 1}));
  EXPECT_EQ(Rush().gemTries, (std::array{2, 0}));
  // The list has two prices. After both are used, the last one stays.
  EXPECT_EQ(Rush().GetGemCost(kNormal), 20);
  Win(kNormal);
  EXPECT_EQ(Energy(), 2) << "the extreme rush can follow";
}

TEST_F(BossRushDataTest, EachVictoryPaysOnce) {
  const float before = Gems();
  EXPECT_FALSE(Rush().TryClaim(kNormal));
  for (const int index : {kNormal, kExtreme}) {
    Rush().Pass(index);
    EXPECT_TRUE(Rush().HasAnythingToClaim());
    EXPECT_TRUE(Rush().TryClaim(index));
    EXPECT_FALSE(Rush().TryClaim(index));
    EXPECT_FALSE(Rush().HasAnythingToClaim());
  }
  // One gem for the normal victory and ten for the extreme one.
  EXPECT_EQ(Gems(), before + 11);
  EXPECT_EQ(Rush().currentRewardDay, 1) << "extreme ones don't count";
}

TEST_F(BossRushDataTest, ARewardWaitsForThePlayer) {
  const float before = Gems();
  Rush().Pass(kNormal), Rush().Pass(kExtreme);
  Be(Reset());
  Rush().TryInitialize(false);
  Rush().Pass(kExtreme);  // another one, before he has seen the first
  Be(Reset().AddDays(1));
  Rush().TryInitialize(false);
  EXPECT_TRUE(Rush().HasAnythingToClaim());
  // Set to 0 so that a refill would be seen. A late reward must bring no energy, unlike one
  // claimed on its day.
  Energy() = 0;
  EXPECT_TRUE(Rush().TryGainUnclaimedRewards());
  EXPECT_FALSE(Rush().TryGainUnclaimedRewards());
  // One gem is the normal reward; neither of the extreme victories is paid late.
  EXPECT_EQ(Gems(), before + 1);
  EXPECT_EQ(Rush().currentRewardDay, 1);
  EXPECT_EQ(Energy(), 0);
}

TEST_F(BossRushDataTest, ChestsOpenInOrder) {
  // With 16 rewards the first two chests can be opened, but not the third. The first must be taken
  // before the second, and together they bring 100 + 200.
  Rush().currentRewardDay = 16;
  EXPECT_FALSE(Rush().TryClaimChest(1));
  const float before = Gems();
  EXPECT_TRUE(Rush().TryClaimChest(0) && Rush().TryClaimChest(1));
  EXPECT_FALSE(Rush().TryClaimChest(1) || Rush().TryClaimChest(2));
  EXPECT_EQ(Gems(), before + 300);
}

// With the last reward comes all that is left of the month, also when the player is late for it.
TEST_F(BossRushDataTest, AFullMonthLeavesNothing) {
  for (const bool isLate : {false, true}) {
    Rush().month = 0;
    // One victory before the thirtieth reward, with the first chest already taken:
    // lastClaimedReward is the index of the last one opened, and -1 means none. What remains is
    // 1000 for the month, 200 and 300 for the chests and 1 for the victory.
    Rush().currentRewardDay = 29;
    Rush().lastClaimedReward = 0;
    const float before = Gems();
    Rush().Pass(kNormal);
    const int day = Rush().day;
    if (isLate) {
      Be(Reset().AddDays(5));
      Rush().TryInitialize(false);
      EXPECT_TRUE(Rush().TryGainUnclaimedRewards());
    } else {
      EXPECT_TRUE(Rush().TryClaim(kNormal));
      EXPECT_FALSE(Rush().HasAnythingToClaim());
      Be(Reset());
      Rush().TryInitialize(false);
    }
    EXPECT_NE(Rush().day, day);
    EXPECT_EQ(Gems(), before + 1000 + 200 + 300 + 1) << isLate;
    EXPECT_EQ(Rush().month, 1);
    EXPECT_EQ(Rush().currentRewardDay, 0);
    EXPECT_EQ(Rush().lastClaimedReward, -1);
  }
}

// He wins each day, a minute before the reset and a minute after it.
TEST_F(BossRushDataTest, FortyDaysBringOneRewardEach) {
  int rewards = 0;
  for (int day = 1; day <= 40; day++) {
    // The minute before a reset belongs to the day begun in the round before, whose reward is
    // already claimed. The first round has no such round, so 40 rounds touch 41 days.
    for (const int minute : {-1, 1}) {
      Be(Reset().AddDays(day).AddMinutes(minute));
      Rush().TryInitialize(false);
      Rush().Pass(kNormal);
      rewards += Rush().TryClaim(kNormal) ? 1 : 0;
    }
  }
  EXPECT_EQ(rewards, 41);
  // A month holds 30 rewards, so 41 are one full month and 11 more.
  EXPECT_EQ(30 * Rush().month + Rush().currentRewardDay, 41);
}

// The clock goes a day ahead and back, again and again.
TEST_F(BossRushDataTest, ADayThatRunsAgainPaysNothingMore) {
  int rewards = 0;
  for (int i = 0; i < 10; i++) {
    Be(Noon().AddDays(i % 2));
    Rush().TryInitialize(false);
    // Looks at the flag before winning. On a day that returns it must already be set, so it counts
    // just the two different days.
    rewards += !Rush().claimed[kNormal];
    Win(kNormal);
  }
  EXPECT_EQ(rewards, 2);
  EXPECT_EQ(Rush().currentRewardDay, 2);
  Energy() = 0;
  Be(Noon());
  EXPECT_TRUE(Rush().TryInitialize(false));
  // A day that was already played comes back without new energy.
  EXPECT_EQ(Energy(), 0);
  // 25 December 2027 has the same day number as the start, 25 + 31 * 12 = 397, as the year is not
  // part of it. The old claim must not count for it.
  Be(Noon().AddDays(365));
  Rush().TryInitialize(true);
  EXPECT_FALSE(Rush().claimed[kNormal]) << "the same day of another year";
}

// While the clock was ahead for a moment he had all his energy, and needed none.
TEST_F(BossRushDataTest, ADayThatWasOnlyLookedAtBringsItsEnergy) {
  Be(Noon().AddDays(1));
  Rush().TryInitialize(false);
  Be(Noon());
  Rush().TryInitialize(false);
  Rush().PayTry();
  Energy() = 0;
  Be(Noon().AddDays(1));
  Rush().TryInitialize(false);
  // Unlike in the test above, no try was made on that day before it came again, so its energy is
  // given.
  EXPECT_EQ(Energy(), 2);
}

// It waits for the player as one of another day.
TEST_F(BossRushDataTest, AWaitingRewardIsntPaidByItsDayToo) {
  Rush().Pass(kNormal);
  Be(Noon().AddDays(1));
  Rush().TryInitialize(false);
  Be(Noon());
  Rush().TryInitialize(false);
  // The victory was moved to the waiting rewards when the next day began. If its own day could pay
  // it as well, it would count twice.
  EXPECT_FALSE(Rush().TryClaim(kNormal));
  EXPECT_TRUE(Rush().TryGainUnclaimedRewards());
  EXPECT_EQ(Rush().currentRewardDay, 1);
}

TEST_F(BossRushDataTest, WhatIsShownIsGiven) {
  Configure(R"({ "normalModeRewards": [{ "blueprint": 20, "gearChest": 2 }] })");
  const auto tell = [](const ItemList& items) { return Item::GetEventString(items); };
  const std::string shown = tell(Rush().GetRewards(kNormal).GetItemsToGain());
  // Reseeding the shared random numbers must not change the chest's content, as the player has
  // already seen it.
  engine::Random::Seed(1234);
  EXPECT_EQ(tell(Rush().GetRewards(kNormal).GetItemsToGain()), shown);
  Rush().Pass(kNormal);
  EXPECT_EQ(tell(Rush().TryClaim(kNormal)), shown);
}

TEST_F(BossRushDataTest, AnEmptyListSwitchesItOffAndIsNamed) {
  const std::string sound = *orvell::OrvellFramework::Settings().bossRushConfig;
  for (const char* list : {"normalGemCosts", "extremeGemCosts", "chestRewards", "monthFinalRewards",
                           "normalModeRewards", "extremeModeRewards"}) {
    // Configure adds to the text it finds, so the sound one is put back first. Otherwise the empty
    // lists of earlier rounds would remain and hide which one switches the rush off.
    orvell::OrvellFramework::Settings().bossRushConfig = sound;
    // Listens before Configure runs, because the complaint that names the list is written while
    // loading.
    const engine::Log::Capture log;
    Configure((std::string("{ \"") + list + "\": [] }").c_str());
    EXPECT_FALSE(Rush().IsAvailable()) << list;
    EXPECT_TRUE(log.Contains(list));
    EXPECT_FALSE(Rush().TryClaim(kNormal) || Rush().TryGainUnclaimedRewards());
  }
}

// As it was before it had days.
TEST_F(BossRushDataTest, AnOldRecordBeginsLikeANewOne) {
  BossRushData old;
  // The record has no day and no chest index, so both keep their starting value of -1, while the
  // stage it does name is taken over.
  engine::ReadJson(Json::Parse(R"({ "buff": 4, "debuff": 1, "stage": 12, "savedAp": 300 })"), old);
  EXPECT_EQ(old.day, -1);
  EXPECT_EQ(old.lastClaimedReward, -1);
  EXPECT_FALSE(old.HasUnclaimedRewards());
  EXPECT_TRUE(old.showSoftTutorial);
  EXPECT_EQ(old.stage, 12);
}

}  // namespace
