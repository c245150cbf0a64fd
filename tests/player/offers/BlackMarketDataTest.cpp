#include "engine/data/ToJson.h"
#include "player/offers/MarketGame.h"
#include "player/rewards/IBaseIAPProduct.h"

using enum OfferTriggerType;

namespace {

class BlackMarketDataTest : public MarketGame {
 protected:
  static std::string Deals() {
    std::string all;
    for (const BlackMarketDeal& each : Market().offers) {
      all += each->GetProduct()->GetId() + ":";
      for (const ItemPtr& item : each->GetRewardData().items) all += " " + item->GetName(true);
      all += "\n";
    }
    return all;
  }
  static double HoursOpen() { return Market().GetRemainingTime() / 3600; }
};

TEST_F(BlackMarketDataTest, WhatWasTakenStaysTakenUntilOtherDealsCome) {
  const std::string first = Deals();
  EXPECT_TRUE(Market().HasFreeReward());
  EXPECT_TRUE(Take(0));
  EXPECT_TRUE(Take(1));
  EXPECT_FALSE(Market().HasFreeReward());
  Later(23.9);
  EXPECT_TRUE(Market().offers[0]->claimed);
  StartAgain();
  LoadEvent(29.9);
  EXPECT_TRUE(Market().offers[0]->claimed);
  LoadEvent(31);
  EXPECT_FALSE(Market().offers[0]->claimed);
  const std::string second = Deals();
  EXPECT_NE(first, second);
  Market().TryInitialize(0, true);
  EXPECT_EQ(Deals(), second) << "drawn anew they are the same";
}

TEST_F(BlackMarketDataTest, OpensOnceAnEventFromThePlayersFirstVisitOn) {
  EXPECT_TRUE(Market().IsThere());
  EXPECT_NEAR(HoursOpen(), 48, 0.01);
  Later(48.1);
  EXPECT_FALSE(Market().IsThere());
  EXPECT_EQ(Market().GetNextOpening(), Begin(kEvent + 1));
  Later(60);
  EXPECT_FALSE(Market().IsThere());
  LoadEvent(119.5, kEvent + 1);
  EXPECT_FALSE(Market().IsThere()) << "half an hour is too short";
  LoadEvent(3, kEvent + 2);
  EXPECT_TRUE(Market().IsThere());
}

// He closes it in the last night of one event, and finds the next one in the morning of the same date.
TEST_F(BlackMarketDataTest, TwoOpeningsOnOneDayHaveDealsOfTheirOwn) {
  LoadEvent(118.5, kEvent + 1);
  Take(0);
  LoadEvent(0.5, kEvent + 2);
  EXPECT_TRUE(Market().IsThere());
  EXPECT_FALSE(Market().offers[0]->claimed);
}

TEST_F(BlackMarketDataTest, ComesNeitherWithTheShopAloneNorUnseenBefore) {
  Saved<TrackingEventData>().stageAttempts = {81};
  LoadEvent(1, kEvent + 1);
  EXPECT_FALSE(Market().IsThere());
  EXPECT_FALSE(Market().CanForce(MainMenuEnter));
  Later(60);
  Saved<TrackingEventData>().stageAttempts = {82};
  Market().Follow();
  EXPECT_TRUE(Market().IsThere());
  EXPECT_NEAR(HoursOpen(), 48, 0.01);
}

// The clock was a year ahead, and is right again.
TEST_F(BlackMarketDataTest, AWrongClockCostsNoMarket) {
  Take(0);
  LoadEvent(1, kEvent + 73);
  EXPECT_TRUE(Market().IsThere());
  EXPECT_FALSE(Market().offers[0]->claimed);
  LoadEvent(8);
  EXPECT_TRUE(Market().offers[0]->claimed);
  LoadEvent(1, kEvent + 73);
  LoadEvent(30);
  EXPECT_TRUE(Market().IsThere());
  EXPECT_NEAR(HoursOpen(), 48, 0.01);
}

TEST_F(BlackMarketDataTest, IntroducesItselfOnce) {
  EXPECT_FALSE(Market().CanForce(GameStart));
  EXPECT_TRUE(Market().CanForce(MainMenuEnter));
  EXPECT_TRUE(Market().CanForce(MainMenuEnter)) << "it got no turn";
  Market().CountShowing(true);
  EXPECT_FALSE(Market().CanForce(MainMenuEnter));
  for (int event = kEvent + 1; event < kEvent + 100; event += 20) {
    LoadEvent(1, event);
    EXPECT_FALSE(Market().CanForce(MainMenuEnter));
  }
}

TEST_F(BlackMarketDataTest, LeavesOutWhatIsBroken) {
  const struct {
    const char* what;
    std::function<void(Settings&)> change;
    int deals;  // 0: there is no market
  } cases[] = {
      {"no interval", [](Settings& s) { s.ResetIntervalMinutes = 0; }, 0},
      {"no deals", [](Settings& s) { s.Offers = {}; }, 0},
      {"a deal without products", [](Settings& s) { s.Offers[1].products = {}; }, 4},
      {"an unknown way to pay", [](Settings& s) { s.Offers[1].purchaseType = static_cast<PurchaseType>(7); }, 4},
      {"a product that nobody sells", [](Settings& s) { s.Offers[1].products = {"none"}; }, 4},
      {"no product at all",
       [](Settings& s) {
         for (auto& each : s.Offers) each.products = {"none"};
       },
       0},
  };
  int event = kEvent;
  for (const auto& [what, change, deals] : cases) {
    SCOPED_TRACE(what);
    LoadEvent(1, ++event, change);
    EXPECT_EQ(Market().IsThere(), deals > 0);
    if (deals > 0) EXPECT_EQ(Market().GetAvailableItemCount(), deals);
  }
}

}  // namespace
