#include <array>

#include "base/time/ServerTimeController.h"
#include "player/PlayerTest.h"
#include "player/offers/OfferTriggers.h"
#include "player/offers/SaleDays.h"

using engine::DateTime;
using enum OfferTriggerType;

namespace {

// Three who may open by themselves; each notes what it is asked.
struct Caller {
  bool canOpen = false;
  std::vector<OfferTriggerType> heard;
};
engine::Static<std::array<Caller, 3>> callers;
template <size_t I>
bool Ask(OfferTriggerType type) {
  (*callers)[I].heard.push_back(type);
  return (*callers)[I].canOpen;
}
UNASKED(PiggyBank, .popup = "bank", .feature = FeatureType::PIGGYBANK, .canForce = &Ask<0>, .gives = true);
UNASKED(BlackMarket, .popup = "market", .feature = FeatureType::BLACKMARKET, .canForce = &Ask<1>, .gives = true);
UNASKED(Pass, .popup = "season", .feature = FeatureType::BATTLEPASS, .canForce = &Ask<2>, .sells = false);

class OfferTriggersTest : public PlayerTest {
 protected:
  OfferTriggersTest() { On(0); }
  static void On(double day) { ServerTimeController::SetServerTime(DateTime::Of(2026, 12, 1, 12).AddDays(day)); }
  static std::string ComeHome() {
    std::string all;
    for (const OfferTriggers::Turn& each : OfferTriggers::ComeHome()) all += each.popup.Path() + " ";
    return all;
  }
};

TEST_F(OfferTriggersTest, AllCountAndTheFirstThatSellsOpens) {
  for (Caller& each : *callers) each.canOpen = true;
  EXPECT_EQ(ComeHome(), "market season ");
  for (Caller& each : *callers) EXPECT_EQ(each.heard, (std::vector{GameStart, MainMenuEnter}));
  SaleDays::Count();
  EXPECT_EQ(ComeHome(), "season ") << "one a day";
  On(1);
  (*callers)[1].canOpen = false;
  EXPECT_EQ(ComeHome(), "season bank ");
}

// A phone keeps the game open for days.
TEST_F(OfferTriggersTest, EachDayBeginsWithAStart) {
  for (int day = 0; day < 3; day++) {
    On(day);
    callers->fill({});
    for (int homecoming = 0; homecoming < 2; homecoming++) ComeHome();
    EXPECT_EQ((*callers)[0].heard, (std::vector{GameStart, MainMenuEnter, MainMenuEnter})) << day;
  }
}

TEST_F(OfferTriggersTest, ARunIsHeardOfAndWaitsForHome) {
  ComeHome();
  callers->fill({});
  (*callers)[1].canOpen = true;
  OfferTriggers::Raise(Attempt);
  (*callers)[1].canOpen = false;
  OfferTriggers::RunEnded(false);
  EXPECT_EQ(ComeHome(), "market ");
  EXPECT_EQ((*callers)[0].heard, (std::vector{Attempt, GameplayFail, MainMenuEnter}));
  EXPECT_EQ(ComeHome(), "");
}

TEST_F(OfferTriggersTest, OneADayAndFourAWeek) {
  std::string days;
  for (int day = 0; day < 21; day++) {
    On(day);
    days += SaleDays::IsFree() ? 'x' : '.';
    if (!SaleDays::IsFree()) continue;
    SaleDays::Count();
    EXPECT_FALSE(SaleDays::IsFree());
  }
  EXPECT_EQ(days, "xxxx...xxxx...xxxx...");
}

TEST_F(OfferTriggersTest, AClockThatWasAheadCostsOneDay) {
  On(365);
  SaleDays::Count();
  On(0);
  EXPECT_FALSE(SaleDays::IsFree());
  On(1);
  EXPECT_TRUE(SaleDays::IsFree());
}

}  // namespace
