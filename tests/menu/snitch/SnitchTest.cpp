#include "Finger.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "menu/snitch/SnitchData.h"
#include "player/progress/AdData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "run/RunGame.h"
#include "ui/Popups.h"

using engine::DateTime;

namespace {

// Somebody who has played long enough for the snitch to come.
class SnitchTest : public RunGame {
 protected:
  SnitchTest() {
    orvell::OrvellFramework::Settings().skipTutorial = true;
    orvell::OrvellFramework::Settings().dailyLoginEnabled = false;
    auto& stages = Saved<StageProgressData>();
    while (stages.GetLastUnlockedStageIndex() < 2) stages.UnlockNextStage();
    stages.showNewStagePopup = false;
    Saved<FeatureUnlockData>().newFeaturePopupShopComplete = true;  // else the shop opens when a bag has a key in it
    Saved<TrackingEventData>().stageAttempts = {0, 0, 70};
    orvell::OrvellFramework::Settings().featureConfig =
        R"({ "features": { "SNITCH": { "stage": 3, "cumAttempt": 66 } } })";
    SaveLoadManager::LoadRemoteDatas();  // nothing else opens at home meanwhile
    After(0);
  }
  static SnitchData& Data() { return Saved<SnitchData>(); }
  static void After(double seconds) { ServerTimeController::SetServerTime(kNoon.AddSeconds(seconds)); }
  static void GoHome() {
    Go(SceneEnum::UI);
    StepSeconds(3);
  }
  static bool IsThere() {
    StepSeconds(1.1);
    return Finger::Find("snitch");
  }

  static inline const DateTime kNoon = DateTime::Of(2026, 12, 25, 12, 0, 0, engine::DateKind::Utc);
};

TEST_F(SnitchTest, StaysForAWhileAndComesBackLater) {
  GoHome();
  ASSERT_TRUE(IsThere());
  const int stay = Data().GetDuration(), rest = Data().remoteData->cooldown;
  const DateTime end = Data()._lastShownTime;
  const auto seconds = [&](int offset) { return (end - kNoon).TotalSeconds() + offset; };
  After(seconds(-3));
  EXPECT_TRUE(IsThere());
  After(seconds(0));
  StepSeconds(2);
  EXPECT_FALSE(IsThere());
  EXPECT_LE(stay, 300);
  After(seconds(rest - 5));
  EXPECT_FALSE(IsThere());
  Popups::Open("popups/settings");
  After(seconds(rest + 1));
  StepSeconds(2);
  Popups::Opened("popups/settings")->Close();
  EXPECT_EQ(Data()._lastShownTime, end) << "an open popup holds it back";
  StepSeconds(2);
  EXPECT_TRUE(IsThere());
}

// Neither while it flies in nor while it waits.
TEST_F(SnitchTest, CoversNoOtherButton) {
  auto& features = Saved<FeatureUnlockData>();
  features.newFeaturePopupIdleEarningsComplete = features.newFeaturePopupDailyQuestsComplete =
      features.newFeaturePopupDailyModeComplete = features.newFeaturePopupNewbieComplete =
          features.newFeaturePopupAchievementsComplete = true;
  Go(SceneEnum::UI);
  const engine::Rect& screen = *Popups::Layer().Get<engine::Rect>();
  int seen = 0;
  for (int i = 0; i < 60; i++) {
    StepSeconds(0.1);
    const engine::Button* const snitch = Finger::Find("snitch");
    if (!snitch) continue;
    seen++;
    const auto own = snitch->Get<engine::Rect>()->BoxIn(screen);
    for (const engine::Button* each : Finger::FindAll()) {
      if (each->Object().Name() == "model") continue;  // the island is as large as the sky
      const auto other = each->Get<engine::Rect>()->BoxIn(screen);
      const bool overlaps =
          own.low.x < other.high.x && other.low.x < own.high.x && own.low.y < other.high.y && other.low.y < own.high.y;
      EXPECT_FALSE(overlaps && each != snitch) << each->Object().Name();
    }
  }
  EXPECT_GT(seen, 30);
}

TEST_F(SnitchTest, DropsOneBagForAnAdvert) {
  GoHome();
  ASSERT_TRUE(IsThere());
  Finger::Tap("snitch");
  StepSeconds(1);
  Finger::Tap("adButton");
  StepSeconds(12);
  Finger::Tap("take");
  StepSeconds(2.5);
  ASSERT_TRUE(Popups::Opened("popups/rewards"));
  Popups::Opened("popups/rewards")->Close();
  StepSeconds(2);
  EXPECT_FALSE(IsThere());
  EXPECT_FALSE(Saved<AdData>().GetRewardedAdData(RewardedType::Snitch).IsAvailable());
  After(7200);
  EXPECT_FALSE(IsThere()) << "it comes once a day";
  After(73000);
  EXPECT_TRUE(IsThere());
}

TEST_F(SnitchTest, AClockThatWasAheadCostsItsUsualRest) {
  After(400 * 86400.0);
  Data().UpdateLastShownTime();
  After(0);
  EXPECT_TRUE(Data().IsOnCooldown());
  After(Data().remoteData->cooldown + 1);
  EXPECT_FALSE(Data().IsOnCooldown());
}

TEST_F(SnitchTest, WithoutBagsItDoesntCome) {
  for (const char* text :
       {"", "{", R"({"duration":60,"cooldown":9,"rewards":[]})",
        R"({"duration":60,"cooldown":9,"rewards":[{"gem":1},{}]})",
        R"({"duration":0,"cooldown":9,"rewards":[{"gem":1}]})", R"({"duration":60,"rewards":[{"gem":1}]})"}) {
    orvell::OrvellFramework::Settings().snitchConfig = text;
    Data().OnEveryLoad();
    EXPECT_FALSE(Data().IsRemoteDataAvailable()) << text;
    GoHome();
    EXPECT_FALSE(IsThere());
  }
}

}  // namespace
