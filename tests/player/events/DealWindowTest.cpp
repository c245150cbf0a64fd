#include <map>

#include "TestGame.h"
#include "base/time/ServerTimeController.h"
#include "player/events/SampleDeals.h"

using engine::DateTime;

namespace {

const DateTime kStart = DateTime::Of(2026, 3, 2, 6, 0, 0, engine::DateKind::Utc);

class DealWindowTest : public TestGame {
 protected:
  DealWindowTest() { Go(kStart); }
  static void Go(DateTime now) { ServerTimeController::SetServerTime(now); }
  static void Later(double hours) { Go(Now().AddHours(hours)); }
  static DateTime Now() { return ServerTimeController::Now(); }

  static SampleConfig Times(int duration, int cooldown, int grace) { return {{duration, cooldown, grace}, {}}; }
  // The program again: only what is stored is left.
  template <class Deal>
  static Deal Again(const Deal& deal) {
    return engine::FromJson<Deal>(engine::ToJson(deal));
  }
  static auto State(const DealWindow& deal) {
    return std::tuple{deal.IsOpen(), deal._lastSeenTime.ToIso(), deal.isOnCooldown,
                      deal.isOnCooldown ? deal._cooldownStartTime.ToIso() : ""};
  }
  template <class Deal>
  static std::string Stored(const Deal& deal) {
    return engine::ToJson(deal).ToText();
  }
};

// A year of events that follow one another, five days each, as players of different habits meet them.
TEST_F(DealWindowTest, EachEventOpensOnceForAsLongAsItSays) {
  for (const int everyHours : {1, 8, 24, 70, 24 * 9}) {
    SampleSteps deal;
    std::map<int, DateTime> firstVisits;
    int openings = 0;
    for (int hour = 0; hour < 365 * 24; hour += everyHours) {
      const int event = hour / (5 * 24);
      const DateTime begin = kStart.AddDays(event * 5);
      Go(kStart.AddHours(hour));
      deal = Again(deal);
      deal.Load(begin, begin.AddDays(5), Times(2 * kDay, -1, kHour));
      const DateTime first = firstVisits.try_emplace(event, Now()).first->second;
      deal.currentReward = 7;
      deal.FollowClock();
      openings += deal.currentReward == 0;
      EXPECT_EQ(deal.IsAvailable(), Now() <= first.AddDays(2)) << everyHours << ", hour " << hour;
      EXPECT_EQ(deal._lastSeenTime, first);
    }
    EXPECT_EQ(openings, std::ssize(firstVisits)) << everyHours;
  }
}

// Whoever comes back finds the deal as if he had looked at it all the while.
TEST_F(DealWindowTest, ADealFitsTheTimeHoweverLongNobodyLooked) {
  for (const auto& [duration, cooldown, grace] :
       {std::tuple{7 * kHour, 5 * kHour, 3 * kHour}, {kHour, 0, 0}, {kDay, kDay, kDay}, {9 * kDay, kHour, kDay}}) {
    SampleMarket watched, left;
    for (SampleMarket* each : {&watched, &left}) {
      Go(kStart.AddHours(4));
      each->Load(kStart, kStart.AddDays(10), Times(duration, cooldown, grace));
      each->FollowClock();
    }
    for (int half = 1; half < 11 * 48; half++) {
      Later(0.5);
      watched.FollowClock();
      SampleMarket back = Again(left);
      back.Load(kStart, kStart.AddDays(10), Times(duration, cooldown, grace));
      back.FollowClock();
      ASSERT_EQ(State(back), State(watched)) << duration << ", half hour " << half;
      ASSERT_FALSE(back.FollowClock());
    }
    EXPECT_FALSE(watched.IsAvailable());
  }
}

TEST_F(DealWindowTest, NothingOpensWithTooLittleOfTheEventLeft) {
  SampleMarket deal;
  deal.Load(kStart, kStart.AddDays(1), Times(kDay, 0, kHour));
  Later(23.5);
  EXPECT_FALSE(deal.FollowClock());
  EXPECT_FALSE(deal.IsOpen());
}

TEST_F(DealWindowTest, WithoutADurationItIsOpenForTheWholeEvent) {
  SampleMarket deal;
  deal.isOnCooldown = true;  // of the event before
  deal._lastSeenTime = deal._cooldownStartTime = kStart.AddDays(-3);
  Later(10);
  deal.Load(kStart, kStart.AddDays(1), Times(0, kHour, 0));
  deal.FollowClock();
  EXPECT_TRUE(deal.IsAvailable());
  EXPECT_EQ(deal._lastSeenTime, kStart);
  EXPECT_EQ(deal.GetRemainingTime(), 14 * kHour);
  Later(14.1);
  deal.FollowClock();
  EXPECT_FALSE(deal.IsAvailable());
  EXPECT_TRUE(deal.IsOpen());  // step offers stay until the next start
}

// A configuration from outside can't hold up the game.
TEST_F(DealWindowTest, EndlessEventsOfShortRoundsTakeNoTime) {
  SampleMarket deal;
  deal.Load(DateTime::FromUnixSeconds(1), DateTime::FromUnixSeconds(2'147'483'647), Times(1, 0, 0));
  Go(DateTime::FromUnixSeconds(1));
  deal.FollowClock();
  Go(DateTime::FromUnixSeconds(2'147'483'000));
  deal.FollowClock();
  EXPECT_TRUE(deal.IsOpen());
}

TEST_F(DealWindowTest, AClockThatWasAheadClosesNothingForGood) {
  SampleMarket market;
  SampleOffer offer;
  SampleBank bank;
  market.Load(kStart, kStart.AddDays(30), Times(kDay, kDay, 0));
  offer.DurationSeconds = offer.CooldownSeconds = bank.DurationSeconds = bank.CooldownSeconds = kDay;
  offer.CooldownSecondsBought = kDay;
  const auto goOn = [&](double hours) {
    Later(hours);
    market.FollowClock(), offer.FollowClock(), bank.FollowClock();
  };
  goOn(0);
  goOn(365 * 24);
  offer.OnShown(true);
  offer.OnBought();
  bank.AddGems(60);
  goOn(-365 * 24);
  EXPECT_TRUE(market.IsOpen());
  goOn(25);
  EXPECT_EQ(offer.shownCount, 0);
  goOn(24);
  EXPECT_FALSE(bank.durationStarted);
}

TEST_F(DealWindowTest, AClockThatWasAheadEndsNoOpening) {
  SampleMarket market;
  market.Load(kStart, kStart.AddDays(5), Times(2 * kDay, -1, kHour));
  market.FollowClock();
  Later(24 * 365);
  market.FollowClock();
  EXPECT_FALSE(market.IsOpen());
  Later(-24 * 364);
  market.FollowClock();
  EXPECT_TRUE(market.IsOpen());
  EXPECT_EQ(market.GetRemainingTime(), kDay);
}

TEST_F(DealWindowTest, WhatIsStoredStaysWithoutAConfigurationOrTheTime) {
  SampleMarket deal;
  deal.Load(kStart, kStart.AddDays(9), Times(kDay, kDay, 0));
  deal.FollowClock();
  Later(30);
  deal.FollowClock();
  const std::string before = Stored(deal);
  Later(24 * 3);
  SampleMarket unconfigured = Again(deal);
  EXPECT_FALSE(unconfigured.FollowClock());
  EXPECT_FALSE(unconfigured.IsOpen());
  EXPECT_EQ(Stored(unconfigured), before);
  ServerTimeController::ForgetServerTime();
  EXPECT_FALSE(deal.FollowClock());
  EXPECT_EQ(Stored(deal), before);
}

TEST_F(DealWindowTest, AnOfferBeginsAnewAfterEachRest) {
  SampleOffer offer;
  offer.DurationSeconds = kDay, offer.CooldownSeconds = 6 * kDay, offer.CooldownSecondsBought = 14 * kDay;
  offer.FollowClock();
  EXPECT_FALSE(offer.IsOpen());  // until it is shown
  offer.OnShown(true);
  EXPECT_EQ(offer.GetRemainingTime(), kDay);
  Later(23);
  offer.OnShown(false);
  EXPECT_EQ(offer.GetRemainingTime(), kHour);
  Later(2);
  EXPECT_FALSE(offer.IsOpen());
  EXPECT_FALSE(offer.CanBeShown(OfferTriggerType::GameStart));
  offer = Again(offer);
  EXPECT_TRUE(engine::ToJson(offer).Find("onCooldown")->AsBool());
  Later(24 * 6);
  EXPECT_TRUE(offer.CanBeShown(OfferTriggerType::GameStart));
  EXPECT_EQ(offer.shownCount, 0);
  offer.OnShown(true);
  offer.OnBought();
  Later(24 * 13);
  EXPECT_FALSE(offer.CanBeShown(OfferTriggerType::GameStart));
  Later(25);
  EXPECT_TRUE(offer.CanBeShown(OfferTriggerType::GameStart));

  offer.CooldownSecondsBought = -1;
  offer.OnBought();
  Later(24 * 365 * 50);
  EXPECT_FALSE(offer.CanBeShown(OfferTriggerType::GameStart));
}

// Another offer takes its place while it rests.
TEST_F(DealWindowTest, AnOfferRestsAsLongAsItSaidWhenItsRestBegan) {
  for (const bool isBought : {false, true}) {
    SampleOffer offer;
    offer.DurationSeconds = offer.CooldownSeconds = offer.CooldownSecondsBought = kDay;
    offer.OnShown(true);
    if (isBought) offer.OnBought();
    Later(25);
    EXPECT_TRUE(offer.IsResting());
    offer.FollowClock();
    offer.CooldownSeconds = offer.CooldownSecondsBought = -1;
    Later(24);
    EXPECT_TRUE(offer.CanBeShown(OfferTriggerType::GameStart)) << isBought;
  }
}

TEST_F(DealWindowTest, AnOfferOfASeasonRestsUntilItsEnd) {
  SampleOffer offer, late;
  for (SampleOffer* each : {&offer, &late}) {
    each->GracePeriod = kDay;
    each->SetSeasonal(kStart.AddDays(10));
    each->FollowClock();
    EXPECT_FALSE(each->IsOpen());  // it isn't the calendar that opens it
  }
  offer.OnShown(true);
  Later(24 * 9 + 1);
  EXPECT_TRUE(offer.CanBeShown(OfferTriggerType::GameStart));
  EXPECT_FALSE(late.CanBeShown(OfferTriggerType::GameStart));
  EXPECT_EQ(offer.GetRemainingTime(), 23 * kHour);
  offer.OnBought();
  Later(22);
  EXPECT_FALSE(offer.CanBeShown(OfferTriggerType::GameStart));
  offer.Reset();  // the next season
  offer.SetSeasonal(kStart.AddDays(100));
  EXPECT_TRUE(offer.CanBeShown(OfferTriggerType::GameStart));
}

// The device's clock stands in for the server's: nothing moves on, but nobody is offered what is over.
TEST_F(DealWindowTest, WhatIsOverIsNotShownWhileTheTimeIsUnknown) {
  SampleOffer offer;
  offer.DurationSeconds = kDay, offer.CooldownSeconds = -1;
  ServerTimeController::ForgetServerTime();
  offer.OnShown(true);
  offer._lastSeenTime = offer._lastSeenTime.AddDays(-2);
  EXPECT_FALSE(offer.CanBeShown(OfferTriggerType::GameStart));
  EXPECT_FALSE(offer.isOnCooldown);
}

}  // namespace
