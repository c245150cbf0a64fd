#include <map>

#include "base/time/ServerTimeController.h"
#include "engine/core/Random.h"
#include "menu/daily/DailyLoginSaveData.h"
#include "menu/shop/DailyOffersData.h"
#include "menu/shop/RouletteData.h"
#include "player/PlayerTest.h"
#include "player/progress/AdData.h"
#include "player/progress/BossRushData.h"
#include "player/progress/DailyQuestsData.h"
#include "player/progress/FeatureUnlockData.h"

using engine::DateTime;

namespace {

class WrongClockTest : public PlayerTest {
 protected:
  WrongClockTest() {
    Saved<FeatureUnlockData>().newFeaturePopupDailyModeComplete = true;
    Saved<FeatureUnlockData>().SetDirty();
  }
  // Takes all that today has to give, and counts it.
  void TakeAll() {
    const auto count = [this](const char* what, bool isGiven) { taken[what][today] += isGiven; };
    if (auto& gifts = Saved<DailyLoginSaveData>(); gifts.FollowClock(), gifts.CanClaim()) {
      gifts.RewardClaimed();
      count("daily gift", true);
    }
    auto& quests = Saved<DailyQuestsData>();
    quests.GainQuestProgress(QuestType::PlayAStage, 1);
    count("quest", static_cast<bool>(quests.Claim(QuestType::PlayAStage)));
    auto& rush = Saved<BossRushData>();
    rush.TryInitialize(false);
    rush.Pass(0);
    count("boss rush", static_cast<bool>(rush.TryClaim(0)));
    const DailyOfferPtr gift = Saved<DailyOffersData>().GetOffers()[0];
    if (gift->collectAmount == 0) gift->Collect(), count("free offer", true);
    auto& roulette = Saved<RouletteData>();
    roulette.TryInitialize();
    while (roulette.NextType() == RouletteType::Free && roulette.HasAttempt()) {
      Saved<AdData>().GetRewardedAdData(RewardedType::RouletteFree).TryFree(false);
      roulette.OnClaim(RouletteType::Free);
      count("free spin", true);
    }
  }
  void Be(int day, int hour) {
    today = day;
    ServerTimeController::SetServerTime(
        DateTime::Of(2026, 12, 29, 0, 0, 0, engine::DateKind::Local).AddDays(day).AddHours(hour).ToUtc());
  }
  int today = 0;
  std::map<std::string, std::map<int, int>> taken;  // how often, by day
};

// It goes there and back, over the new year, too. The game is closed now and then.
TEST_F(WrongClockTest, EachDayGivesAllItHasAndOnce) {
  constexpr int kDays = 7;
  engine::RandomGenerator random(5);
  for (int i = 0; i < 120; i++) {
    Be(random.Range(0, kDays), random.Range(7, 29));
    TakeAll();
    if (i % 10 == 9) StartAgain();
  }
  EXPECT_EQ(taken.size(), 5u);
  for (const auto& [what, days] : taken) {
    for (int day = 0; day < kDays; day++) EXPECT_EQ(days.at(day), 1) << what << " of day " << day;
  }
}

// Whoever comes back after exactly a year finds a new day, though it has the same number.
TEST_F(WrongClockTest, TheSameDateOfAnotherYearIsANewDay) {
  for (const int day : {0, 365, 730}) {
    Be(day, 12);
    TakeAll();
    StartAgain();
  }
  EXPECT_EQ(taken.size(), 5u);
  for (const auto& [what, days] : taken) EXPECT_EQ(days, (std::map<int, int>{{0, 1}, {365, 1}, {730, 1}})) << what;
}

}  // namespace
