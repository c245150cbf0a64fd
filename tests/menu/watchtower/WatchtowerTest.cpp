/*
 * Tests, by a clock that is set by hand, a tower that gathers rewards for up to a day and pays
 * each hour by the stage it was spent on. After moves the server's time, Reach the stage; Sum then
 * tells what a claim paid and Worth what the time had earned, so the two can be compared. Later
 * tests open the popup from home and tap on it. NightGuardTest builds on the same player and adds
 * the guard, who is paid by token, energy or advert.
 */
#include <map>

#include "Finger.h"
#include "base/time/ServerTimeController.h"
#include "menu/shell/HomeIcons.h"
#include "menu/tutorials/TutorialManager.h"
#include "menu/watchtower/IdleEarningsPopup.h"
#include "menu/watchtower/IdleEarningsSaveData.h"
#include "menu/watchtower/NightGuardPopup.h"
#include "player/config/RemoteConfigData.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/MetaConverter.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/progress/AdData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TutorialData.h"
#include "run/RunGame.h"
#include "ui/Popups.h"

using engine::DateTime;
using engine::TimeSpan;

namespace {

// A player whose tower has just opened.
class WatchtowerTest : public RunGame {
 protected:
  using Amounts = std::map<ItemType, double>;

  // The time comes first, so that the energy timer and the tower both start from kStart.
  // RewardClaimedInitial comes last and leaves the tower with twelve hours in it, which tests that
  // need an empty one claim away first.
  WatchtowerTest() {
    After(0);
    auto& account = Saved<ConvertedPlayerData>();
    account.level = account.unflowedLevel = 50;  // no new level pays, too
    Purse().CheckEnergyTimer();
    auto& features = Saved<FeatureUnlockData>();
    features.newFeaturePopupIdleEarningsComplete = features.newFeaturePopupUpgradesComplete = true;
    Tower().RewardClaimedInitial();
  }
  static IdleEarningsSaveData& Tower() { return Saved<IdleEarningsSaveData>(); }
  static SecondaryCurrencyData& Purse() { return Saved<SecondaryCurrencyData>(); }
  // Counts from kStart, not from the last call: After(8) and then After(20) is twelve hours later,
  // and After(0) sets the clock back.
  static void After(double hours) { ServerTimeController::SetServerTime(kStart.AddHours(hours)); }
  static double Hours() { return Tower().TimePassed(true).TotalHours(); }
  // Goes upwards only: a stage below the present one changes nothing.
  static void Reach(int stage) {
    auto& stages = Saved<StageProgressData>();
    while (stages.GetLastUnlockedStageIndex() < stage) stages.UnlockNextStage();
    stages.showNewStagePopup = false;
  }
  // Adds up items of the same type. A type that isn't there reads as 0 through the map.
  static Amounts Sum(const ItemList& items) {
    Amounts sum;
    for (const ItemPtr& each : items) sum[each->type] += each->GetAmount();
    return sum;
  }
  // What so many hours on a stage are worth, in parts of pieces.
  static double Worth(ItemType type, int stage, double hours) {
    // The leftovers are those of fresh save data, not the player's. A test that counts parts kept
    // from earlier claims must add them itself.
    return MetaConverter::GetIdleEarningsFloat({{stage, hours * 3600}}, IdleEarningsSaveData().remainingRewards)
        .Get(type);
  }
  static void OpenTower() {
    Go(SceneEnum::UI);
    StepSeconds(2);
    Finger::Tap(*HomeIcons::ObjectOf(HomeIconPlace::Watchtower)->Get<engine::Button>());
    StepSeconds(1);
  }

  static inline const DateTime kStart = DateTime::Of(2026, 12, 25, 12, 0, 0, engine::DateKind::Utc);
};

TEST_F(WatchtowerTest, ANewOneIsHalfFullAndPaysAtOnce) {
  EXPECT_DOUBLE_EQ(Hours(), 12);
  EXPECT_GE(Sum(Tower().RewardClaimed())[ItemType::Gold], 100);
  EXPECT_EQ(Hours(), 0);
}

// However often he claims, he gets all that his time was worth. On the first stages that is a piece of gear a day.
TEST_F(WatchtowerTest, PaysEveryWholePiece) {
  // Stage and hours between claims. Stage 29 has to come last, as Reach can't go back to 0.
  for (const auto& [stage, pause] : {std::pair{0, 8.0}, {0, 0.1}, {0, 24.0}, {29, 5.0}}) {
    SCOPED_TRACE(std::to_string(stage) + ", each " + std::to_string(pause) + " hours");
    Reach(stage);
    // Empties the tower first; what is copied next are the parts of pieces that this claim
    // couldn't pay and that count towards the next ones.
    Tower().RewardClaimed();
    const auto left = Tower().remainingRewards.Copy();
    // Each round goes on where the last one ended: the first runs to hour 720, so the second
    // starts there.
    const double start = (ServerTimeController::Now() - kStart).TotalHours();
    constexpr double kDays = 30;
    Amounts paid;
    // Half a pause of slack keeps the claim at the very end in, even when many steps of 0.1 don't
    // add up exactly. With a pause of 8 the last is at 720, as 728 is beyond 724.
    for (double hour = pause; hour < kDays * 24 + pause / 2; hour += pause) {
      After(start + hour);
      for (const auto& [type, amount] : Sum(Tower().RewardClaimed())) paid[type] += amount;
    }
    for (const ItemType type : {ItemType::Gold, ItemType::Xp, ItemType::Material, ItemType::Gear}) {
      const double earned = Worth(type, stage, kDays * 24) + left.Get(type);
      // Up to one piece may still wait unpaid, and a thousandth is left for rounding: of 5000
      // earned, 6 may differ.
      EXPECT_NEAR(paid[type], earned, 1 + earned / 1000) << engine::EnumName(type);
    }
  }
}

TEST_F(WatchtowerTest, EachHourPaysByItsOwnStage) {
  Tower().RewardClaimed();
  After(8);
  // Reached at hour 8, so the first 8 hours count for stage 0 and the 12 up to hour 20 for stage
  // 10. The restart shows that this split is saved.
  Reach(10);
  After(20);
  const double expected = Worth(ItemType::Gold, 0, 8) + Worth(ItemType::Gold, 10, 12);
  CloseAndStartAgain();
  After(20);
  EXPECT_NEAR(Sum(Tower().GetRewards())[ItemType::Gold], expected, 2);
}

TEST_F(WatchtowerTest, IsFullAfterADayToTheSecond) {
  Tower().RewardClaimed();
  // 24 changes of stage, the last near hour 16.8, at times that aren't whole seconds. If each lost
  // its fraction, the tower would be full too late.
  for (int stage = 1; stage < 25; stage++) {
    After(stage * 0.7 + 1e-5 * stage);
    Reach(stage);
  }
  // One second before the day is over.
  After(24 - 1 / 3600.0);
  EXPECT_FALSE(Tower().HighlightCheck());
  EXPECT_NEAR(Tower().TimeToMax().TotalSeconds(), 1, 0.01);
  // More than eleven years later it still holds one day and no more.
  for (const double hours : {24.0, 25.0, 1e5}) {
    After(hours);
    EXPECT_TRUE(Tower().HighlightCheck());
    EXPECT_EQ(Tower().TimePassed(true).ToText(), "1.00:00:00");
  }
}

// A finger may rest on what it shows: until the claim there only comes more, each at its own place.
TEST_F(WatchtowerTest, WhatIsShownOnlyGrows) {
  Reach(20);
  Tower().RewardClaimed();
  std::vector<std::string> before;
  for (double hour = 0.1; hour <= 24; hour += 0.1) {
    After(hour);
    std::vector<std::string> names;
    for (const ItemPtr& each : Tower().GetRewards()) names.push_back(each->GetName());
    size_t found = 0;
    // Counts how many of the old names turn up again in their old order. New ones may come
    // between: of A, B and then A, C, B both are found, but of B, A only the first would be.
    for (const std::string& each : names) found += found < before.size() && each == before[found];
    ASSERT_EQ(found, before.size()) << hour;
    before = names;
  }
  EXPECT_GE(before.size(), 5);
}

TEST_F(WatchtowerTest, AClockThatWasSetLetsItGatherFromNowOn) {
  for (const double ahead : {1.0, 24.0, 24.0 * 365}) {
    After(ahead);
    Tower().RewardClaimed();
    // Now the last claim lies in the future, which must count as no time rather than less than
    // none.
    After(0);
    EXPECT_EQ(Hours(), 0);
    // Run at the earlier time, before the clock goes on: from here three hours count as three,
    // even if the claim was a year ahead.
    Tower().CheckLastStage();
    After(3);
    EXPECT_DOUBLE_EQ(Hours(), 3) << ahead;
  }
}

TEST_F(WatchtowerTest, CallsWhenItIsHalfFull) {
  Tower().RewardClaimed();
  EXPECT_FALSE(Tower().NotificationCheck());
  After(11.9);
  EXPECT_FALSE(Tower().NotificationCheck());
  After(12.1);
  EXPECT_TRUE(Tower().NotificationCheck());
  // Once reset it is silent, though the tower is still more than half full.
  Tower().ResetNotification();
  EXPECT_FALSE(Tower().NotificationCheck());
}

// ---- By touch

TEST_F(WatchtowerTest, OneTapClaimsAndASecondOneWaits) {
  OpenTower();
  const auto& popup = *Popups::Get<IdleEarningsPopup>("popups/watchtower");
  const std::string time = popup.timePassedText->Shown();
  // The seconds are left out, since they run on while the popup opens.
  EXPECT_EQ(time.substr(0, 6), "12:00:");
  // Twelve hours on top of the first twelve fill it, so the second that passes next no longer
  // shows.
  After(12);
  StepSeconds(1.1);
  EXPECT_EQ(popup.timePassedText->Shown(), "24:00:00");
  Finger::Tap("claimButton");
  StepSeconds(0.5);
  EXPECT_GE(Saved<CurrencyData>().gold, 200);
  EXPECT_TRUE(Popups::Opened("popups/rewards"));
  Popups::Opened("popups/rewards")->Close();
  StepSeconds(1.1);
  // Read after the first claim is paid, so that any more gold could only come from the second tap.
  const double gold = Saved<CurrencyData>().gold;
  EXPECT_TRUE(popup.claimButton->IsDisabled());
  Finger::Tap("claimButton");
  StepSeconds(0.5);
  EXPECT_FALSE(Popups::Opened("popups/rewards"));
  EXPECT_EQ(Saved<CurrencyData>().gold, gold);
}

// Its gold pays the first talent, whose lesson is due at once.
TEST_F(WatchtowerTest, ALessonWaitsUntilItIsClosed) {
  OpenTower();
  Finger::Tap("claimButton");
  StepSeconds(1);
  Popups::Opened("popups/rewards")->Close();
  StepSeconds(4);
  // Both are asserted first: without a lesson that is due and an open popup, a hidden hand would
  // prove nothing.
  ASSERT_TRUE(Saved<TutorialData>().showPermanentUpgradeTutorial);
  ASSERT_TRUE(Popups::Opened("popups/watchtower"));
  Finger::Tap("nightGuard");
  StepSeconds(4);
  ASSERT_TRUE(Popups::Opened("popups/night-guard"));
  const engine::SceneObject& hand = *(*TutorialManager::instance)->tutorialCanvas;
  // The guard lies on top of the tower and closes first. The hand must stay away until both are
  // gone.
  for (const char* popup : {"popups/night-guard", "popups/watchtower"}) {
    EXPECT_FALSE(hand.IsActive());
    Finger::Tap("close");
    StepSeconds(1.5);
    EXPECT_FALSE(Popups::Opened(popup));
  }
  EXPECT_TRUE(hand.IsActive());
}

TEST_F(WatchtowerTest, WithoutTheServersTimeNothingIsTaken) {
  OpenTower();
  const double gold = Saved<CurrencyData>().gold;
  ServerTimeController::ForgetServerTime();
  Finger::Tap("claimButton");
  Step(2);
  EXPECT_EQ(Saved<CurrencyData>().gold, gold);
}

// Opens the guard from the tower's popup, or straight from home where a test needs no tower.
class NightGuardTest : public WatchtowerTest {
 protected:
  void OpenGuard() {
    OpenTower();
    Finger::Tap("nightGuard");
    StepSeconds(1);
  }
  // Taps on for a while, as a thumb does that wasn't looking.
  static void TapOn(const char* button) {
    // Ten taps in about a second. A button that has gone is passed over, so the taps stop counting
    // once it is hidden.
    for (int i = 0; i < 10; i++) {
      if (Finger::Find(button)) Finger::Tap(button);
      StepSeconds(0.1);
    }
  }
  // Tells whether the rewards were shown, and closes them, so that the taps that follow reach the
  // guard again.
  static bool HasThanked() {
    StepSeconds(1);
    CustomPopup* rewards = Popups::Opened("popups/rewards");
    if (rewards) rewards->Close();
    StepSeconds(1);
    return rewards;
  }
};

TEST_F(NightGuardTest, ATokenPaysBeforeAllElse) {
  Purse().GainToken(TokenType::NIGHTGUARD, 2);
  EXPECT_TRUE(NightGuardPopup::HasNews());
  OpenGuard();
  EXPECT_FALSE(Finger::Find("gemButton"));
  // Noted before the taps, as paying changes both the gold and perhaps what is shown.
  const double shown = Sum(Tower().GetNightGuardRewards())[ItemType::Gold], gold = Saved<CurrencyData>().gold;
  TapOn("tokenButton");
  // Ten taps and two tokens, but only one is spent.
  EXPECT_EQ(Purse().GetToken(TokenType::NIGHTGUARD), 1);
  EXPECT_NEAR(Saved<CurrencyData>().gold - gold, shown, 1);
  EXPECT_TRUE(HasThanked());
}

// The button for energy comes to where the token's was.
TEST_F(NightGuardTest, AThumbThatTapsOnAfterItsLastTokenPaysNoEnergy) {
  Go(SceneEnum::UI);
  StepSeconds(2);
  // Seconds between taps: about 100 quick ones or 24 slow ones in twelve seconds.
  for (const double pace : {0.12, 0.5}) {
    Purse().energy = 30;
    Purse().GainToken(TokenType::NIGHTGUARD, 1);
    Popups::Open("popups/night-guard");
    StepSeconds(1);
    // The place is kept, not the button: after the token is spent the taps go on there, whatever
    // lies under them.
    const engine::Vec2 place(Finger::Find("tokenButton")->Object().Position());
    for (double time = 0; time < 12; time += pace) {
      Tap(place);
      StepSeconds(pace);
    }
    EXPECT_EQ(Purse().GetToken(TokenType::NIGHTGUARD), 0);
    EXPECT_EQ(Purse().energy, 30) << pace;
    // Only after a rest from tapping does the button for energy have to be there.
    StepSeconds(1.5);
    EXPECT_TRUE(Finger::Find("gemButton")) << "now he would mean it";
    Popups::Opened("popups/night-guard")->Close();
    StepSeconds(1);
  }
}

TEST_F(NightGuardTest, WhoTapsOnTheCrossLeavesHoweverBusyHisThumbIs) {
  Go(SceneEnum::UI);
  StepSeconds(2);
  Purse().GainToken(TokenType::NIGHTGUARD, 1);
  Popups::Open("popups/night-guard");
  StepSeconds(1);
  Finger::Tap("tokenButton");
  EXPECT_TRUE(HasThanked());
  const CustomPopup& guard = *Popups::Opened("popups/night-guard");
  Tap(engine::Vec2(guard.close->Position()));
  // Asked straight after the tap, with no seconds to wait in between.
  EXPECT_FALSE(guard.isOpen) << "one tap is enough";
}

TEST_F(NightGuardTest, EnergyPaysOnceADayAndAHalf) {
  Purse().energy = 30;
  OpenGuard();
  EXPECT_FALSE(NightGuardPopup::HasNews()) << "he has looked";
  EXPECT_FALSE(Finger::Find("adButton")) << "no advert pays the guard";
  TapOn("gemButton");
  EXPECT_EQ(Purse().energy, 15);
  EXPECT_TRUE(HasThanked());
  // 15 would be enough for a second time, so it is the wait that holds it back and not a lack of
  // energy.
  TapOn("gemButton");
  EXPECT_EQ(Purse().energy, 15);
  After(36.1);
  EXPECT_TRUE(NightGuardPopup::HasNews());
}

TEST_F(NightGuardTest, WhoLacksEnergyLosesNothing) {
  // One less than the 15 that he costs.
  Purse().energy = 14;
  EXPECT_FALSE(NightGuardPopup::HasNews());
  OpenGuard();
  Finger::Tap("gemButton");
  StepSeconds(0.5);
  EXPECT_TRUE(Popups::Opened("popups/energy"));
  EXPECT_EQ(Purse().energy, 14);
  // The try that failed hasn't used up his turn.
  EXPECT_TRUE(Saved<AdData>().GetRewardedAdData(RewardedType::NightguardGem).IsAvailable());
}

// Where adverts pay him, one that was closed early can be seen again, and a reward outlives the popup.
TEST_F(NightGuardTest, AnAdvertIsNeverLost) {
  // With a single advert allowed, the button that is back after "leave" shows that one closed
  // early doesn't count.
  orvell::OrvellFramework::Settings().nightGuardRewardedMaxAttempt = 1;
  Saved<AdData>().OnEveryLoad();
  OpenGuard();
  Finger::Tap("adButton");
  StepSeconds(1);
  Finger::Tap("leave");
  StepSeconds(1);
  ASSERT_TRUE(Finger::Find("adButton"));
  const double gold = Saved<CurrencyData>().gold;
  Finger::Tap("adButton");
  StepSeconds(1);
  // The popup goes while the second advert runs, so the reward can't depend on it.
  Popups::Get("popups/night-guard")->Object().Destroy();
  StepSeconds(12);
  Finger::Tap("take");
  StepSeconds(1);
  EXPECT_GT(Saved<CurrencyData>().gold, gold);
}

}  // namespace
