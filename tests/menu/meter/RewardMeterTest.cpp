/*
 * Watches adverts for the reward meter and checks its prizes, its bar and when it is there. Offer
 * writes a configuration with chosen stops and has the stored offers read it, and Watch plays one
 * advert through to its prize. Count and gems are then read from the saved data.
 */
#include "Finger.h"
#include "base/time/ServerTimeController.h"
#include "engine/data/Numbers.h"
#include "menu/meter/RewardMeterPopup.h"
#include "menu/shell/HomeIcons.h"
#include "player/economy/CurrencyData.h"
#include "player/offers/OffersData.h"
#include "player/progress/TrackingEventData.h"
#include "ui/Popups.h"
#include "ui/buying/StoreGame.h"

namespace {

// Somebody who has played long enough for the meter of adverts.
class RewardMeterTest : public StoreGame {
 protected:
  RewardMeterTest() {
    orvell::OrvellFramework::Settings().dailyLoginEnabled = false;
    Saved<TrackingEventData>().stageAttempts = {110};
    After(0);
  }
  // Counts from one fixed day, so calls do not add up: After(1.1) is 1.1 days after the start,
  // whatever was set before.
  static void After(double days) {
    ServerTimeController::SetServerTime(engine::DateTime::Of(2026, 12, 25).AddDays(days));
  }
  static CustomPopup* Opened() { return Popups::Opened("popups/reward-meter"); }
  static RewardMeterPopup& Popup() { return *Popups::Get<RewardMeterPopup>("popups/reward-meter"); }
  static int& Count() { return Saved<RewardMeterData>().Count; }
  static float Gems() { return Saved<CurrencyData>().gem; }
  static void GoHome() {
    Go(SceneEnum::UI);
    StepSeconds(3);
  }
  // An advert that reaches no stop opens no rewards, so the prize is closed only if there is one.
  static void Watch() {
    Finger::Tap("button");
    StepSeconds(12);
    Finger::Tap("take");
    StepSeconds(1.5);
    if (CustomPopup* prize = Popups::Opened("popups/rewards")) prize->Close();
    StepSeconds(1.5);
  }
  // Each number is a stop that pays one gem, so gems tell how many stops were reached. An empty
  // list leaves an empty array of rewards.
  static void Offer(std::initializer_list<int> counts) {
    std::string stops;
    for (const int each : counts) {
      stops += (stops.empty() ? "" : ",") + engine::FillIn(R"({ "adCount": {0}, "reward": { "gem": 1 } })", each);
    }
    const std::string text =
        R"({ "OffersPool": { "a": { "OfferGroup": "RewardMeter", "PrefabId": "popups/reward-meter", "DurationSeconds": 86400, "CooldownSeconds": 86400,
        "RewardedMeterRewards": [)" +
        stops + "] } } }";
    orvell::OrvellFramework::Settings().remoteOfferConfig = text;
    // Has to follow the new text, as it is this load that takes it up.
    Saved<OffersData>().OnEveryLoad();
  }
};

TEST_F(RewardMeterTest, OpensByItselfAndPaysTheFirstAdvertAtOnce) {
  GoHome();
  ASSERT_TRUE(Opened());
  EXPECT_NE(Popup().mainText->Shown().find('1'), std::string::npos);
  Watch();
  EXPECT_GT(Gems(), 0);
  EXPECT_EQ(Count(), 1);
  const engine::SceneObject* const icon = HomeIcons::ObjectOf(HomeIconPlace::AdvertMeter);
  ASSERT_TRUE(icon);
  EXPECT_EQ(icon->Parent()->Name(), "right") << "on the left it would hide the watchtower for days";
}

TEST_F(RewardMeterTest, EachPrizeComesOnceAndNoAdvertIsWasted) {
  Offer({1, 3});
  GoHome();
  // With stops at 1 and 3, the second advert falls between them and pays nothing: 1, 1, then 2
  // gems.
  for (const float gems : {1.0f, 1.0f, 2.0f}) {
    Watch();
    EXPECT_EQ(Gems(), gems);
  }
  EXPECT_TRUE(Popup().button->IsDisabled());
  Finger::Tap("button");
  StepSeconds(1);
  EXPECT_FALSE(Finger::Find("leave")) << "an advert for nothing";
  GoHome();
  EXPECT_EQ(Count(), 3);
  // Past the duration of 86400 seconds, one day, but short of the two days that duration and
  // cooldown make together.
  After(1.1);
  GoHome();
  EXPECT_FALSE(HomeIcons::ObjectOf(HomeIconPlace::AdvertMeter));
}

TEST_F(RewardMeterTest, TheBarFillsFromStopToStop) {
  // Every stop has an equal share of the bar, and adverts fill the share between two stops evenly.
  // With stops 1, 3, 5 and a count of 2, one share is full and the next half full: (1 + 1/2) / 3 =
  // 0.5, where 2 of 5 adverts would give 0.4.
  const struct {
    std::initializer_list<int> stops;
    int count;
    float fill;
  } cases[]{{{1, 3, 5}, 2, 0.5f}, {{1, 3, 5}, 5, 1}, {{4}, 1, 0.25f}, {{4}, 0, 0}};
  Play();
  for (const auto& [stops, count, fill] : cases) {
    Offer(stops);
    Saved<OffersData>().GetOfferDataFromGroupId(OfferData::kRewardMeter)->OnShown(false);
    Count() = count;
    Popups::Open("popups/reward-meter");
    EXPECT_FLOAT_EQ(Popup().fill->FillAmount(), fill) << count;
    Popup().Close();
    StepSeconds(1);
  }
}

TEST_F(RewardMeterTest, WithoutPrizesThereIsNone) {
  Offer({});
  GoHome();
  // Asked for directly, so that its absence does not depend on what the home scene chooses to
  // open.
  Popups::Open("popups/reward-meter");
  EXPECT_FALSE(Opened());
}

}  // namespace
