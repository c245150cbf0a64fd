#include "base/time/ServerTimeController.h"
#include "engine/data/ToJson.h"
#include "player/PlayerTest.h"
#include "player/progress/PiggyBankData.h"
#include "player/progress/TrackingEventData.h"

using engine::DateTime;

namespace {

constexpr int kHour = 3600, kDay = 24 * kHour;

// A bank for 150 gems, which can be opened with 50.
class PiggyBankDataTest : public PlayerTest {
 protected:
  PiggyBankDataTest() {
    config.IapID = "piggy_bank";
    config.MinAttempt = 3;
    config.GemPerAttemptWin = 20, config.GemPerAttemptLose = 5;
    config.MilestoneGemLimit = 50, config.FinalGemLimit = 150;
    config.MilestoneForceLimit = 1, config.FullForceLimit = 2;
    Load();
    Saved<TrackingEventData>().stageAttempts = {3};
    After(0);
  }
  void Load() {
    orvell::OrvellFramework::Settings().piggyBankConfig = engine::ToJson(config).ToText();
    Bank().OnEveryLoad();
  }
  static PiggyBankData& Bank() { return Saved<PiggyBankData>(); }
  static void After(double hours) { ServerTimeController::SetServerTime(DateTime::Of(2026, 12, 25).AddHours(hours)); }

  RemotePiggyBankData config;
};

TEST_F(PiggyBankDataTest, EachRunPutsGemsIntoItUntilItIsFull) {
  Saved<TrackingEventData>().stageAttempts = {2};
  Bank().GainGems(true);
  EXPECT_EQ(Bank().GetCurrentGemCount(), 0) << "the player is too new";
  Saved<TrackingEventData>().stageAttempts = {3};
  Bank().GainGems(true);
  Bank().GainGems(false);
  EXPECT_EQ(Bank().GetCurrentGemCount(), 25);
  EXPECT_EQ(Bank().lastGain, 5);
  Bank().AddGems(115);
  Bank().GainGems(true);
  EXPECT_EQ(Bank().GetCurrentGemCount(), 150);
  EXPECT_EQ(Bank().lastGain, 10);
  Bank().GainGems(true);
  EXPECT_EQ(Bank().lastGain, 0);
}

TEST_F(PiggyBankDataTest, OpensByItselfAsOftenAsItMayInEachState) {
  const auto count = [] {
    int times = 0;
    while (times < 9 && Bank().CanBeForced()) times++, Bank().OnShown(true);
    return times;
  };
  Bank().AddGems(49);
  EXPECT_EQ(count(), 0);
  Bank().AddGems(1);
  Bank().OnShown(false);  // the player has opened it himself
  EXPECT_EQ(count(), 1);
  Bank().AddGems(100);
  EXPECT_EQ(count(), 2);
  config.ForceFrequencySeconds = kHour;
  Load();
  Bank().currentForceCount = 0;
  EXPECT_FALSE(Bank().CanBeForced());
  After(2);
  EXPECT_TRUE(Bank().CanBeForced());
}

TEST_F(PiggyBankDataTest, ItsTimeBeginsWhenItSays) {
  config.DurationSeconds = config.CooldownSeconds = kDay;
  const struct {
    DurationType begin;
    int gems;
    bool isShown;
  } cases[]{
      {DurationType::Milestone, 50, false}, {DurationType::Full, 150, false}, {DurationType::FirstShown, 10, true}};
  for (const auto& [begin, gems, isShown] : cases) {
    SCOPED_TRACE(engine::EnumName(begin));
    After(0);
    config.DurationStartType = begin;
    SaveLoadManager::LoadSavable<PiggyBankData>(true);
    Load();
    Bank().AddGems(gems - 1);
    EXPECT_FALSE(Bank().HasTimeLimit());
    Bank().AddGems(1);
    if (isShown) Bank().OnShown(true);
    EXPECT_EQ(Bank().currentForceCount, 0);
    EXPECT_TRUE(Bank().HasTimeLimit());
    After(23);
    EXPECT_TRUE(Bank().IsAvailable());
    After(25);
    EXPECT_FALSE(Bank().IsAvailable()) << "its time is over";
    EXPECT_EQ(Bank().GetCurrentGemCount(), gems) << "it keeps what it has";
    After(49);
    EXPECT_TRUE(Bank().IsAvailable());
    EXPECT_FALSE(Bank().HasTimeLimit() || Bank().isShown);
  }
}

TEST_F(PiggyBankDataTest, WithoutATimeLimitItStaysAndCallsAgain) {
  config.CooldownSeconds = 7 * kDay;
  Load();
  Bank().AddGems(60);
  Bank().OnShown(true);
  for (int hour = 0; hour < 7 * 24; hour++) {
    After(hour);
    ASSERT_TRUE(Bank().IsAvailable());
    ASSERT_FALSE(Bank().CanBeForced()) << hour;
  }
  After(7 * 24 + 1);
  EXPECT_TRUE(Bank().CanBeForced());
  EXPECT_TRUE(Bank().isShown);
}

TEST_F(PiggyBankDataTest, WhatRunsAddedSinceThePaymentStays) {
  Bank().AddGems(60);
  Bank().GainGems(true);
  Bank().OnBought(60);
  EXPECT_EQ(Bank().GetCurrentGemCount(), 20);
}

TEST_F(PiggyBankDataTest, WithoutASoundConfigurationItKeepsItsGems) {
  Bank().AddGems(60);
  for (const char* text : {"", "{", R"({"FinalGemLimit":100})", R"({"IapID":"piggy_bank"})",
                           R"({"IapID":"piggy_bank","FinalGemLimit":100})"}) {
    orvell::OrvellFramework::Settings().piggyBankConfig = text;
    StartAgain();
    orvell::OrvellFramework::Settings().piggyBankConfig = text;
    Bank().OnEveryLoad();
    EXPECT_FALSE(Bank().IsAvailable()) << text;
    EXPECT_EQ(Bank().GetCurrentGemCount(), 60);
  }
}

TEST_F(PiggyBankDataTest, OneThatNoLongerFillsStillGivesWhatIsInIt) {
  Bank().AddGems(60);
  config.GemPerAttemptWin = config.GemPerAttemptLose = 0;
  Load();
  Bank().GainGems(true);
  EXPECT_TRUE(Bank().IsAvailable() && Bank().IsMilestone());
  EXPECT_EQ(Bank().GetCurrentGemCount(), 60);
}

TEST_F(PiggyBankDataTest, AMarkAboveTheLimitIsTheLimit) {
  config.MilestoneGemLimit = 900;
  Load();
  Bank().AddGems(150);
  EXPECT_TRUE(Bank().IsMilestone());
}

}  // namespace
