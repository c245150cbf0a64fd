#include "Finger.h"
#include "base/time/ServerTimeController.h"
#include "menu/piggybank/PiggyBankPopup.h"
#include "menu/shell/HomeIcons.h"
#include "player/economy/CurrencyData.h"
#include "player/progress/PiggyBankData.h"
#include "player/progress/TrackingEventData.h"
#include "run/screens/EndGameUI.h"
#include "run/screens/RunEnd.h"
#include "ui/Popups.h"
#include "ui/buying/StoreGame.h"

namespace {

// Somebody who has played for two weeks, and whose store works.
class PiggyBankTest : public StoreGame {
 protected:
  PiggyBankTest() {
    Grant();
    ServerTimeController::SetServerTime(engine::DateTime::Of(2026, 12, 25, 12));
    orvell::OrvellFramework::Settings().dailyLoginEnabled = false;
    Saved<TrackingEventData>().stageAttempts = {95};
  }
  static PiggyBankData& Bank() { return Saved<PiggyBankData>(); }
  static CustomPopup* Opened() { return Popups::Opened("popups/piggybank"); }
  static float Gems() { return Saved<CurrencyData>().gem; }
  static void GoHome() {
    Go(SceneEnum::UI);
    StepSeconds(3);
  }
};

TEST_F(PiggyBankTest, TheMarkOpensItAndOnePurchaseGivesAll) {
  Bank().AddGems(450);
  GoHome();
  ASSERT_TRUE(Opened()) << "it tells by itself that it can be opened";
  for (int i = 0; i < 10; i++) {
    if (Finger::Find("buttonImage")) Finger::Tap("buttonImage");
    StepSeconds(0.1);
  }
  StepSeconds(4);
  EXPECT_EQ(Gems(), 450);
  EXPECT_EQ(Bank().GetCurrentGemCount(), 0);
  EXPECT_FALSE(Opened());
}

// The run's results have shown the bank a moment before.
TEST_F(PiggyBankTest, TheRunThatReachesTheMarkLetsItOpenAtHome) {
  Bank().AddGems(399);
  Play();
  RunEnd::EndGame(false, false);
  StepSeconds(4);
  auto& results = *Popups::Get<EndGameUI>("popups/results");
  results.Continue();
  results.Continue();
  for (int i = 0; i < 20 && !Opened(); i++) {
    if (Finger::Find("decline")) Finger::Tap("decline");  // the question how he likes the game
    StepSeconds(1);
  }
  EXPECT_TRUE(Opened());
  if (Opened()) Opened()->Close();
  GoHome();
  EXPECT_FALSE(Opened()) << "once is enough";
}

TEST_F(PiggyBankTest, BelowTheMarkNothingIsSold) {
  Bank().AddGems(399);
  GoHome();
  EXPECT_FALSE(Opened());
  Popups::Open("popups/piggybank");
  StepSeconds(1);
  Finger::Tap("buttonImage");
  StepSeconds(3);
  EXPECT_EQ(Gems(), 0);
  EXPECT_EQ(Bank().GetCurrentGemCount(), 399);
}

// What was paid for is what it held at the tap, also when the program ended before the store answered.
TEST_F(PiggyBankTest, APaymentOutlivesTheProgram) {
  Bank().AddGems(500);
  Grant(R"({ "granted": ["*"], "unconfirmed": { "a": { "product": "piggy_bank", "details": "450" } } })");
  CloseAndStartAgain();
  OpenStore();
  EXPECT_EQ(Gems(), 450);
  EXPECT_EQ(Bank().GetCurrentGemCount(), 50);
}

TEST_F(PiggyBankTest, APaymentOutlivesAnotherProduct) {
  Bank().AddGems(500);
  Grant(R"({ "unconfirmed": { "a": { "product": "piggy_bank", "details": "piggy bank 450" } } })");
  CloseAndStartAgain();
  Bank().remoteData.IapID = "piggy_bank_2";
  OpenStore();
  EXPECT_EQ(Gems(), 450);
}

TEST_F(PiggyBankTest, WhereNobodyCanPayItIsntSeenAndFills) {
  Grant("{}");
  Bank().AddGems(500);
  Bank().isShown = true;
  GoHome();
  EXPECT_FALSE(Opened());
  EXPECT_FALSE(HomeIcons::ObjectOf(HomeIconPlace::PiggyBank));
  Play();
  RunEnd::EndGame(false, false);
  StepSeconds(3);
  EXPECT_FALSE(Finger::Find("piggyBank"));
  EXPECT_EQ(Bank().GetCurrentGemCount(), 503);
}

TEST_F(PiggyBankTest, ARunsGemsDropInAndATapOpensTheBank) {
  Bank().AddGems(100);
  Play();
  RunEnd::EndGame(false, false);
  StepSeconds(4);
  Finger::Tap("piggyBank");
  StepSeconds(1);
  ASSERT_TRUE(Opened());
  EXPECT_EQ(Popups::Get<PiggyBankPopup>("popups/piggybank")->currentGemText->Shown(), "103");
  Opened()->Close();
  StepSeconds(1);
  EXPECT_TRUE(Finger::Find("piggyBank"));
  GoHome();
  EXPECT_TRUE(HomeIcons::ObjectOf(HomeIconPlace::PiggyBank)) << "he knows it by now";
}

}  // namespace
