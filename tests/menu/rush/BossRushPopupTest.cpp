#include "Finger.h"
#include "base/time/ServerTimeController.h"
#include "engine/ui/Button.h"
#include "menu/rush/BossRushPopup.h"
#include "menu/shell/HomeIcons.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/progress/BossRushData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "run/screens/EndGameUI.h"
#include "ui/Popups.h"

using engine::DateTime;

namespace {

constexpr const char* kPopup = "popups/boss-rush";

class BossRushPopupTest : public RunGame {
 protected:
  BossRushPopupTest() {
    orvell::OrvellFramework::Settings().skipTutorial = true;
    orvell::OrvellFramework::Settings().dailyLoginEnabled = false;
    Saved<FeatureUnlockData>().newFeaturePopupDailyModeComplete = true;
    Saved<CurrencyData>().gem = 100;
    Be(Noon());
    Go(SceneEnum::UI);
    StepSeconds(2);
  }
  static void Be(DateTime now) { ServerTimeController::SetServerTime(now.ToUtc()); }
  static DateTime Noon() { return DateTime::Of(2026, 12, 25, 12, 0, 0, engine::DateKind::Local); }
  static BossRushData& Rush() { return Saved<BossRushData>(); }
  static float& Energy() { return Saved<SecondaryCurrencyData>().bossRushEnergy; }
  static float Gems() { return Saved<CurrencyData>().gem; }
  static void Open() {
    Popups::Open(kPopup);
    StepSeconds(1);
  }
  static void Tap(const char* button) {
    Finger::Tap(button);
    StepSeconds(0.5);
  }
  static void AwaitScene() {
    for (int i = 0; i < 600 && *SceneTransitionManager::Loading; i++) Step();
    Step(3);
  }
  void End(bool success) {
    state.SetGameOver(success, false);
    StepSeconds(4);
    auto& results = *Popups::Get<EndGameUI>("popups/results");
    results.Continue();
    results.Continue();
    AwaitScene();
    StepSeconds(3);
  }
  // Somebody taps wherever a button is, ten times a second, with two fingers.
  static void TapEagerly(const char* button, int count) {
    for (int i = 0; i < count; i++) {
      if (const engine::Button* found = Finger::Find(button)) Finger::Tap(*found, i % 2);
      StepSeconds(0.1);
    }
  }
};

// From home into the fight, home again, and on to the extreme one.
TEST_F(BossRushPopupTest, AVictoryIsPaidAtHomeAndOpensTheExtremeOne) {
  Open();
  EXPECT_FALSE(Finger::Find("claimButton"));
  Tap("playButton");
  AwaitScene();
  ASSERT_TRUE(*GameController::instance);
  EXPECT_EQ(*BossRushData::difficulty, 0);
  EXPECT_EQ(Energy(), 1);
  End(true);
  ASSERT_TRUE(Popups::Opened(kPopup));
  const float runes = Saved<CurrencyData>().runes;
  TapEagerly("claimButton", 8);
  EXPECT_EQ(Rush().currentRewardDay, 1);
  EXPECT_GE(Saved<CurrencyData>().runes, runes);
  for (int i = 0; i < 20 && Popups::Opened("popups/rewards"); i++) {
    TestGame::Tap({540, 1700});
    StepSeconds(0.5);
  }
  StepSeconds(1.5);  // his thumb has paused
  EXPECT_EQ(Energy(), 2);
  Tap("playButton");
  AwaitScene();
  EXPECT_EQ(*BossRushData::difficulty, 1);
  End(false);
  EXPECT_FALSE(Popups::Opened(kPopup)) << "nothing waits there";
}

TEST_F(BossRushPopupTest, WhoKillsTheProgramHasPaid) {
  Open();
  Tap("playButton");
  AwaitScene();
  ASSERT_TRUE(*GameController::instance);
  KillAndStartAgain();
  EXPECT_EQ(Rush().tries[0], 1);
}

// He has won, and sees his results as the program is killed.
TEST_F(BossRushPopupTest, AVictoryOutlivesTheProgram) {
  Open();
  Tap("playButton");
  AwaitScene();
  state.SetGameOver(true, false);
  StepSeconds(1.5);
  KillAndStartAgain();
  Be(Noon());
  EXPECT_EQ(Energy(), 1) << "paid once";
  Go(SceneEnum::UI);
  StepSeconds(3);
  ASSERT_FALSE(*GameController::instance);
  EXPECT_FALSE(Popups::Opened("popups/continue")) << "no other fight";
  ASSERT_TRUE(Popups::Opened(kPopup));
  Tap("claimButton");
  EXPECT_EQ(Rush().currentRewardDay, 1);
}

// The extreme fight's button comes to where the claim's was.
TEST_F(BossRushPopupTest, AThumbThatTapsOnAfterItsClaimBeginsNothing) {
  Rush().TryInitialize(false);
  Rush().Pass(0);
  Open();
  const auto corners = Finger::Find("claimButton")->Get<engine::Rect>()->WorldCorners();
  int taps = 0;
  for (; taps < 100 && !*SceneTransitionManager::Loading; taps++) {
    TestGame::Tap(engine::Vec2(corners.points[0] + corners.points[2]) * 0.5f);
    StepSeconds(0.1);
  }
  EXPECT_TRUE(Rush().claimed[0]);
  EXPECT_EQ(taps, 100);
}

TEST_F(BossRushPopupTest, GemsAreAskedForAndNotTaken) {
  Rush().TryInitialize(false);
  Energy() = 0;
  Saved<CurrencyData>().gem = 5;
  Popups::Open(kPopup);
  StepSeconds(0.4);
  EXPECT_FALSE(Finger::Find("gemPlayButton")) << "a thumb may still mean the button that was there";
  StepSeconds(0.5);
  EXPECT_TRUE(static_cast<const CustomButton*>(Finger::Find("gemPlayButton"))->IsDisabled()) << "he can't pay";
  Tap("gemPlayButton");
  EXPECT_TRUE(Popups::Opened("popups/small-shop"));
  EXPECT_FALSE(*SceneTransitionManager::Loading);
  Popups::Opened("popups/small-shop")->Close();
  StepSeconds(1);
  Saved<CurrencyData>().gem = 50;
  TapEagerly("gemPlayButton", 5);
  AwaitScene();
  ASSERT_TRUE(*GameController::instance);
  EXPECT_EQ(Gems(), 50 - 10);
  EXPECT_EQ(Rush().gemTries[0], 1);
}

TEST_F(BossRushPopupTest, TheNextBossComesWhileItIsOpen) {
  Open();
  const int day = Rush().day;
  const DateTime reset = Noon().Date().AddDays(1).AddHours(6);
  Rush().Pass(0);
  Be(reset.AddSeconds(-2));
  StepSeconds(1);
  EXPECT_EQ(Rush().day, day);
  Be(reset);
  StepSeconds(1);
  EXPECT_EQ(Rush().day, day + 1);
  EXPECT_TRUE(Finger::Find("playButton"));
  Popups::Opened(kPopup)->Close();
  StepSeconds(1);
  Open();
  EXPECT_TRUE(Popups::Opened("popups/rewards")) << "what he has won is his";
}

// Stage, buff and enemies were chosen with the day on which it began.
TEST_F(BossRushPopupTest, ARushBelongsToTheDayOnWhichItBegan) {
  Open();
  const int day = Rush().day;
  Tap("playButton");
  AwaitScene();
  Be(Noon().AddDays(1));
  StepSeconds(1);
  EXPECT_EQ(Rush().day, day);
  End(true);
  EXPECT_EQ(Rush().day, day + 1);
  EXPECT_TRUE(Popups::Opened("popups/rewards"));
  EXPECT_EQ(Rush().currentRewardDay, 1);
}

TEST_F(BossRushPopupTest, AHandLeadsThereOnce) {
  const auto icon = [] { return HomeIcons::ObjectOf(HomeIconPlace::BossRush); };
  ASSERT_TRUE(icon());
  const int pointed = icon()->ChildCount();
  Open();
  Popups::Opened(kPopup)->Close();
  StepSeconds(2);
  EXPECT_EQ(icon()->ChildCount(), pointed - 1);
}

TEST_F(BossRushPopupTest, EachNewBossCallsUntilHeIsSeen) {
  const auto calls = [] {
    StepSeconds(1.1);
    return HomeIcons::ObjectOf(HomeIconPlace::BossRush)->FindDescendant("notifGo")->IsActive();
  };
  for (int day = 0; day < 2; day++) {
    Be(Noon().AddDays(day));
    EXPECT_TRUE(calls()) << day;
    Open();
    Popups::Get(kPopup)->Close();
    EXPECT_FALSE(calls()) << day;
  }
}

TEST_F(BossRushPopupTest, AnInterruptedRunIsNotReplaced) {
  Open();
  Saved<GameStateSaveData>().gameStart = true;
  Tap("playButton");
  EXPECT_FALSE(*SceneTransitionManager::Loading);
  EXPECT_TRUE(Saved<GameStateSaveData>().IsBegun());
}

TEST_F(BossRushPopupTest, ASilentServerGivesNothing) {
  Open();
  Rush().Pass(0);
  Popups::Opened(kPopup)->Close();
  StepSeconds(1);
  Open();
  ServerTimeController::ForgetServerTime();
  Tap("claimButton");
  EXPECT_FALSE(Rush().claimed[0]);
}

}  // namespace
