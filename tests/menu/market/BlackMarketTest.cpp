/*
 * Plays the black market at home as a finger would and checks what it pays. The fixture loads an
 * event with three deals of gems, ComeHome opens the popup, and TapDeal taps the button that a
 * card shows at that moment. What came of it is read from the saved gems, the offers that Market()
 * holds and the last toast. ComeHome has to come before anything that uses Popup() or Place(), as
 * both reach into an open popup.
 */
#include "Finger.h"
#include "base/texts/LanguageManager.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Preferences.h"
#include "menu/market/BlackMarketCard.h"
#include "menu/market/BlackMarketPopup.h"
#include "menu/shell/HomeIcons.h"
#include "partners/brennet/Application.h"
#include "player/economy/CurrencyData.h"
#include "player/offers/MarketGame.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"

namespace {

class BlackMarketTest : public MarketGame {
 protected:
  // Each deal holds gems: how many were given is easily seen.
  BlackMarketTest() { Open({"gems_100", "gems_330", "gems_600"}); }

  static void Open(const std::vector<std::string>& products, double hours = 6) {
    LoadEvent(hours, kEvent, [&products](Settings& settings) {
      settings.Offers = engine::List<BlackMarketItemData>::New();
      for (size_t i = 0; i < products.size(); i++) {
        constexpr PurchaseType kWays[] = {PurchaseType::Free, PurchaseType::RewardedAd, PurchaseType::Paid};
        // The index chooses the way to pay: 0 is free, 1 costs an advert, and from 2 on everything
        // is paid. The bound keeps longer lists inside kWays.
        settings.Offers.Add({.products = {products[i]}, .purchaseType = kWays[std::min<size_t>(i, 2)]});
      }
    });
    Market().TryInitialize(0, true);  // deals that were drawn before stay
  }
  static void ComeHome() {
    Go(SceneEnum::UI);
    StepSeconds(2);
    OpenPopup();
  }
  static void OpenPopup() {
    Popups::Open("popups/market");
    StepSeconds(1);
  }
  static BlackMarketPopup& Popup() { return *Popups::Get<BlackMarketPopup>("popups/market"); }
  // Counts cards in the order in which they lie in the list, which need not be that of
  // Market().offers. The place is a copy, so a test may tap there again after the card has
  // changed.
  static engine::Vec2 Place(int deal) {
    const auto& card = *Popup().scroll->content->Object().Child(deal)->Need<BlackMarketCard>();
    const bool isAdvert = card.adButton->Object().IsActive();
    return engine::Vec2((isAdvert ? card.adButton : card.purchaseButton)->Object().Position());
  }
  static void TapDeal(int deal) {
    Tap(Place(deal));
    StepSeconds(1);
  }
  static void CloseRewards() {
    if (CustomPopup* shown = Popups::Opened("popups/rewards")) shown->Close();
    StepSeconds(3);
  }
  static float Gems() { return Saved<CurrencyData>().gem; }
  static std::string Toast() { return *ToastManager::instance ? (*ToastManager::instance)->text->Shown() : ""; }
};

// Something else had the evening on which it opened.
TEST_F(BlackMarketTest, ItsTimeBeginsAsItIntroducesItself) {
  Later(30);
  ComeHome();
  // The 30 that passed before he came home are not taken off the 48 hours. The tolerance of 0.01
  // hours is 36 seconds, enough for the three that ComeHome steps.
  EXPECT_NEAR(Market().GetRemainingTime() / 3600, 48, 0.01);
}

TEST_F(BlackMarketTest, ADealIsTakenOnce) {
  ComeHome();
  // Measured once, so that all ten taps fall on the same spot whatever the card does after the
  // first. If each tap paid, there would be 1000 gems.
  const engine::Vec2 place = Place(0);
  for (int i = 0; i < 10; i++) {
    Tap(place);
    StepSeconds(0.1);
  }
  EXPECT_EQ(Gems(), 100);
  CloseRewards();
  TapDeal(0);
  EXPECT_EQ(Gems(), 100);
  EXPECT_NE(Toast(), "") << "it tells when others come";
  Popup().Close();
  StepSeconds(1);
  OpenPopup();
  // The free deal lay first when it was taken. Opened anew, the popup shows it last of three,
  // hence child 2.
  const engine::SceneObject* card = Popup().scroll->content->Object().Child(2);
  EXPECT_TRUE(card->FindDescendant("claimed")->IsActive()) << "its stamp stays, behind what can still be taken";
}

// One closes the advert half way, and sees it to its end the next time.
TEST_F(BlackMarketTest, AnAdvertPaysAtItsEnd) {
  ComeHome();
  TapDeal(1);
  Finger::Tap("leave");
  StepSeconds(2);
  // Leaving early neither pays nor uses up the deal, so the same card can start a second advert.
  EXPECT_EQ(Gems(), 0);
  TapDeal(1);
  StepSeconds(12);
  Finger::Tap("take");
  StepSeconds(2);
  EXPECT_EQ(Gems(), 330);
  EXPECT_TRUE(Market().offers[1]->claimed);
}

TEST_F(BlackMarketTest, WhereNobodyCanPayItSaysSoAndStays) {
  ComeHome();
  TapDeal(2);
  StepSeconds(1);
  EXPECT_EQ(Toast(), LanguageManager::GetString("ui_buying_noStore"));
  EXPECT_FALSE(Market().offers[2]->claimed);
  // The free deal is still taken afterwards, which shows that the refused purchase has left the
  // popup open and working.
  TapDeal(0);
  EXPECT_EQ(Gems(), 100);
}

// His thumb was on Play as it came.
TEST_F(BlackMarketTest, WhoHasOnlySweptItAwayMeetsItAgain) {
  engine::Preferences::SetInt("Features.HasOpened", 1);  // or the first thing that comes would be one of these
  Go(SceneEnum::UI);
  while (!Popups::Opened("popups/market")) Tap({20, 1000});
  while (Popups::Opened("popups/market")) {
    Tap({20, 1000});
    StepSeconds(0.2);
  }
  // Swept away by blind taps, the popup has not used up its one forced opening. Only the second
  // time, when it stays for seconds and is closed by its button, does CanForce turn false.
  EXPECT_EQ(Market().currentForceCount, 0);
  StepSeconds(1);
  Go(SceneEnum::UI);
  StepSeconds(5);
  ASSERT_TRUE(Popups::Opened("popups/market"));
  EXPECT_TRUE(Popup().about->IsActive());
  StepSeconds(2);
  Finger::Tap("close");
  StepSeconds(0.5);
  EXPECT_TRUE(HomeIcons::ObjectOf(HomeIconPlace::BlackMarket));
  EXPECT_FALSE(Market().CanForce(OfferTriggerType::MainMenuEnter)) << "once in his life";
}

// Other deals come while his thumb lies on a card.
TEST_F(BlackMarketTest, ATapThatMeantTheLastDealsTakesNothing) {
  ComeHome();
  TapDeal(0);
  CloseRewards();
  const engine::Vec2 place = Place(0);
  Press(place);
  Later(24);
  StepSeconds(1);
  EXPECT_FALSE(Market().offers[0]->claimed);
  // The new card must lie under the thumb, or the release would hit nothing and the test would
  // prove nothing.
  EXPECT_EQ(Place(0), place);
  Release(place);
  StepSeconds(2);
  EXPECT_EQ(Gems(), 100);
  TapDeal(0);
  // A whole tap does take the new free deal: 100 from the old one and 100 from this.
  EXPECT_EQ(Gems(), 200);
}

// He closes the popup while the store still thinks, other deals come, and the program is killed with the payment.
TEST_F(BlackMarketTest, WhatWasPaidForComesOnceAndMarksItsOwnDeal) {
  for (const bool isKilled : {false, true}) {
    SCOPED_TRACE(isKilled);
    Market().TryInitialize(0, true);
    Grant();
    ComeHome();
    // Read in each round, as the second begins with the 600 gems that the first has bought.
    const float before = Gems();
    // The answer is held back longer than the one second that TapDeal steps, so the popup closes
    // with the purchase still open.
    brennet::Application::AnswerNext("Billing.Purchase", {.after = 3});
    TapDeal(2);
    const int bought = Market().offers[2]->seed;
    Popup().Close();
    if (isKilled) Later(24);
    StepSeconds(4);
    EXPECT_EQ(Gems(), before + 600);
    // One line for both rounds: if the slot still holds the deal that was bought, it must be
    // claimed; if another seed has taken its place, that deal must still be free to buy.
    EXPECT_EQ(Market().offers[2]->claimed, Market().offers[2]->seed == bought);
    if (!isKilled) continue;
    KillAndStartAgain();
    Open({"gems_100", "gems_330", "gems_600"}, 31);
    StepSeconds(2);
    // A payment delivered again after the start would make it 1200 more instead of 600.
    EXPECT_EQ(Gems(), before + 600);
  }
}

TEST_F(BlackMarketTest, ClosesBeforeHisEyes) {
  ComeHome();
  const engine::Vec2 place = Place(0);
  // Just past the 48 hours, while the popup stays open. The tap goes to the remembered place,
  // where a deal lay before.
  Later(48.1);
  StepSeconds(2);
  Tap(place);
  StepSeconds(1);
  EXPECT_EQ(Gems(), 0);
  EXPECT_TRUE(Popup().opensText->Object().IsActiveInTree());
  Finger::Tap("close");
  StepSeconds(2);
  EXPECT_FALSE(HomeIcons::ObjectOf(HomeIconPlace::BlackMarket));
}

}  // namespace
