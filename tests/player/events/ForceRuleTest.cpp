#include "TestGame.h"
#include "base/time/ServerTimeController.h"
#include "player/events/SampleDeals.h"

using engine::DateTime;
using enum OfferTriggerType;

namespace {

class ForceRuleTest : public TestGame {
 protected:
  ForceRuleTest() { ServerTimeController::SetServerTime(kStart); }
  static void Later(double hours) { ServerTimeController::SetServerTime(ServerTimeController::Now().AddHours(hours)); }
  // Whether each of the moments opens it, an hour apart. What opens is seen.
  template <class Ask, class Show>
  static std::string Openings(int moments, Ask ask, Show show) {
    std::string opened;
    for (int i = 0; i < moments; i++) {
      const bool opens = ask();
      if (opens) show();
      opened += opens ? 'X' : '-';
      Later(1);
    }
    return opened;
  }
  static inline const DateTime kStart = DateTime::Of(2026, 3, 2, 6, 0, 0, engine::DateKind::Utc);
};

TEST_F(ForceRuleTest, OpensAsOftenAsItsNumbersSay) {
  const struct {
    ForceSettings settings;
    const char *market, *offer;
  } cases[] = {
      {{GameStart, 1, 0, 1}, "X-------", "X-------"},
      {{GameStart, 0, 0, 0}, "XXXXXXXX", "XXXXXXXX"},
      {{GameStart, 3, 0, 0}, "--XXXXXX", "--X--X--"},  // offers count anew with each showing
      {{GameStart, 3, 0, 2}, "--XX----", "--X--X--"},
      {{GameStart, 1, 3 * kHour, 0}, "X--X--X-", "X--X--X-"},
      {{GameStart, 2, 3 * kHour, 2}, "-X--X---", "-X--X---"},
      {{GameplayFail, 1, 0, 0}, "--------", "--------"},
      {{None, 1, 0, 0}, "--------", "XXXXXXXX"},  // only offers take any moment then
  };
  for (const auto& each : cases) {
    SampleMarket market;
    const DateTime now = ServerTimeController::Now();
    market.Load(now, now.AddDays(9), {{}, each.settings});
    EXPECT_EQ(Openings(8, [&] { return market.CanForce(GameStart); }, [&] { market.CountShowing(true); }), each.market);
    SampleOffer offer;
    offer.SetRule(each.settings);
    EXPECT_EQ(Openings(8, [&] { return offer.CanBeShown(GameStart); }, [&] { offer.OnShown(true); }), each.offer);
  }
}

TEST_F(ForceRuleTest, WhatThePlayerOpensHimselfOnlyPutsItOff) {
  SampleOffer offer;
  offer.SetRule({GameStart, 1, 2 * kHour, 1});
  offer.OnShown(false);
  EXPECT_FALSE(offer.CanBeShown(GameStart));
  Later(2);
  EXPECT_TRUE(offer.CanBeShown(GameStart));
}

TEST_F(ForceRuleTest, AStartOfTheGameAllowsAsManyOnceMore) {
  for (const bool refreshes : {false, true}) {
    SampleMarket market;
    market.CountShowing(true);
    market.SetRule({GameStart, 1, 0, 1, refreshes});
    EXPECT_EQ(market.currentForceCount, refreshes ? 0 : 1);
  }
}

TEST_F(ForceRuleTest, EachStateOfABankHasItsOwnLimit) {
  SampleBank bank;
  bank.CooldownSeconds = kDay;
  const auto openings = [&] {
    return Openings(4, [&] { return bank.CanBeForced(); }, [&] { bank.CountShowing(true); });
  };
  EXPECT_EQ(openings(), "----");
  bank.AddGems(50);
  EXPECT_EQ(openings(), "X---");
  bank.AddGems(50);
  EXPECT_EQ(openings(), "XX--");
  Later(24);
  EXPECT_EQ(openings(), "XX--");
}

TEST_F(ForceRuleTest, AClockThatWasAheadCostsOnePause) {
  SampleOffer offer;
  offer.SetRule({GameStart, 1, 5 * kHour, 0});
  Later(24 * 365);
  offer.OnShown(true);
  ServerTimeController::SetServerTime(kStart);
  EXPECT_EQ(Openings(7, [&] { return offer.CanBeShown(GameStart); }, [&] { offer.OnShown(true); }), "-----X-");
}

}  // namespace
