/*
 * Plays the home menu by taps to check that what gathers over a day can be claimed, and that a
 * change of day under an open popup doesn't take it away. The fixture first saves a player far
 * along. Each test then moves the server clock, fills the saved data and only then goes to the
 * menu. Tap and SeeRewards pass their time through Wait, which adds it to a shared total; the
 * first test holds that total to a limit, the second ignores it.
 */
#include "Finger.h"
#include "base/time/ServerTimeController.h"
#include "menu/shell/HomeIcons.h"
#include "menu/watchtower/IdleEarningsSaveData.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/progress/BossRushData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "run/RunGame.h"
#include "ui/Popups.h"

using engine::DateTime;

namespace {

// Somebody who has played for weeks. What a day brings waits for him at home.
class EveryDayTest : public RunGame {
 protected:
  EveryDayTest() {
    orvell::OrvellFramework::Settings().skipTutorial = true;
    auto& features = Saved<FeatureUnlockData>();
    // Marked as already shown, so that no introduction of a feature gets in the way of the taps.
    features.newFeaturePopupShopComplete = features.newFeaturePopupInventoryComplete =
        features.newFeaturePopupHeroComplete = features.newFeaturePopupDailyOffersComplete =
            features.newFeaturePopupUpgradesComplete = features.newFeaturePopupIdleEarningsComplete =
                features.newFeaturePopupDailyQuestsComplete = features.newFeaturePopupDailyModeComplete =
                    features.newFeaturePopupNewbieComplete = features.newFeaturePopupAchievementsComplete =
                        features.newFeaturePopupRouletteComplete = true;
    auto& account = Saved<ConvertedPlayerData>();
    account.level = account.unflowedLevel = 50;
    Saved<StageProgressData>().lastUnlockedStage = 14;
    Saved<TrackingEventData>().stageAttempts = {160};
  }
  static void Be(DateTime now) { ServerTimeController::SetServerTime(now.ToUtc()); }
  // Both tests count from this moment, at which the new day begins.
  static DateTime Six() { return DateTime::Of(2027, 3, 1, 6, 0, 0, engine::DateKind::Local); }
  // Whether a badge at home calls him there.
  static bool Calls(HomeIconPlace place) { return HomeIcons::ObjectOf(place)->FindDescendant("notifGo")->IsActive(); }
  static float Gold() { return Saved<CurrencyData>().gold; }

  // What he does, with the time that a player needs to see where to tap.
  void Wait(double time) {
    StepSeconds(time);
    seconds += time;
  }
  void Tap(const char* button) {
    // Looks for up to five seconds (50 times 0.1) and then taps in any case, found or not.
    for (int i = 0; i < 50 && !Finger::Find(button); i++) Wait(0.1);
    Finger::Tap(button);
    Wait(0.7);
  }
  void SeeRewards() {
    // If no rewards open within two seconds, the loop below is skipped and nothing fails here.
    for (int i = 0; i < 20 && !Popups::Opened("popups/rewards"); i++) Wait(0.1);
    while (Popups::Opened("popups/rewards")) {
      TestGame::Tap({540, 1700});
      Wait(0.5);
    }
  }
  // Only Wait adds to this: time spent in Go or in a direct StepSeconds is not counted.
  double seconds = 0;
};

TEST_F(EveryDayTest, AllThatWaitsIsTakenInHalfAMinute) {
  // That is 10:00 on the day before. The later step to 10:00 passes six o'clock once, with a full
  // day of earnings between.
  Be(Six().AddHours(-20));
  Saved<IdleEarningsSaveData>().RewardClaimed();
  Saved<BossRushData>().TryInitialize(false);
  Saved<SecondaryCurrencyData>().GainToken(TokenType::NIGHTGUARD, 1);
  Be(Six().AddHours(4));
  Saved<BossRushData>().TryInitialize(false);
  Saved<BossRushData>().Pass(0);
  // Taken before he comes home, so that whatever he claims there counts as gain.
  const float gold = Gold();
  Go(SceneEnum::UI);
  for (int i = 0; i < 50 && !Popups::Opened("popups/daily"); i++) Wait(0.1);
  Wait(0.7);
  Tap("button");
  while (Popups::Opened("popups/daily")) Wait(0.1);  // it closes itself: nothing is left there
  Wait(0.7);
  EXPECT_FALSE(Calls(HomeIconPlace::DailyGift));
  EXPECT_TRUE(Calls(HomeIconPlace::Watchtower) && Saved<BossRushData>().HasAnythingToClaim());
  Popups::Open("popups/watchtower");
  Wait(1.4);  // its icon may lie in the menu of others
  Tap("claimButton");
  SeeRewards();
  Tap("nightGuard");
  Tap("tokenButton");
  SeeRewards();
  Wait(0.7);
  Tap("close");
  Tap("close");
  Popups::Open("popups/boss-rush");
  Wait(1.4);
  Tap("claimButton");
  SeeRewards();
  Wait(0.7);
  Tap("close");
  Wait(1.5);
  // Both must be false: one reward left in either place fails the test.
  EXPECT_FALSE(Calls(HomeIconPlace::Watchtower) || Saved<BossRushData>().HasAnythingToClaim());
  EXPECT_GT(Gold(), gold);
  EXPECT_TRUE(Saved<BossRushData>().claimed[0]);
  // The single token given above was spent by the tap on its button.
  EXPECT_EQ(Saved<SecondaryCurrencyData>().GetToken(TokenType::NIGHTGUARD), 0);
  EXPECT_LT(seconds, 30);
}

// What he sees is still his, and the new day brings its own.
TEST_F(EveryDayTest, ADayBeginsWhileHeLooks) {
  orvell::OrvellFramework::Settings().dailyLoginEnabled = false;
  Be(Six().AddHours(-9));
  Saved<IdleEarningsSaveData>().RewardClaimed();
  Go(SceneEnum::UI);
  StepSeconds(2);
  const struct {
    const char *popup, *button;
    bool isAdvert;
  } cases[]{{"popups/watchtower", "claimButton", false},
            {"popups/snitch", "adButton", true},
            {"popups/reward-meter", "button", true}};
  for (const auto& [popup, button, isAdvert] : cases) {
    SCOPED_TRACE(popup);
    // The clock goes back for each case: from 5:59:58, the four seconds below lead past six while
    // the popup is open.
    Be(Six().AddSeconds(-2));
    if (CustomPopup* other = Popups::Opened("popups/reward-meter")) other->Close();
    Popups::Open(popup);
    StepSeconds(4);
    ASSERT_TRUE(Popups::Opened(popup));
    Finger::Tap(button);
    // An advert has to run before its reward can be taken; the plain claim needs only a moment.
    StepSeconds(isAdvert ? 12 : 0.5);
    if (isAdvert) Finger::Tap("take");
    StepSeconds(2.5);
    ASSERT_TRUE(Popups::Opened("popups/rewards"));
    SeeRewards();
    StepSeconds(1);
    // It may have closed by itself after the claim.
    if (CustomPopup* open = Popups::Opened(popup)) open->Close();
    StepSeconds(1);
  }
}

}  // namespace
