#include "Finger.h"
#include "base/scenes/SceneTransitionManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/content/SceneLoading.h"
#include "engine/core/Services.h"
#include "menu/home/MainPanel.h"
#include "menu/shell/NavMenuController.h"
#include "partners/notifications/RatingPrompt.h"
#include "partners/notifications/RatingService.h"
#include "player/PlayerTest.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "ui/Popups.h"

using namespace engine;

class RatingPopupTest : public PlayerTest {
 protected:
  RatingPopupTest() {
    PlayerStart::MakeServices();
    orvell::OrvellFramework::Settings().firstRatingThreshold = 1;
    const auto rating = std::make_shared<orvell::RatingService>();
    rating->Initialize();
    Services::Set<IRatingService>(rating);
    auto& stages = Saved<StageProgressData>();  // its first stage is won, and those rewards are taken
    stages.lastUnlockedStage = 1;
    stages.currentReward = 3;
  }
  static void ComeHome(bool hasWon) {
    Saved<TrackingEventData>().lastLevelSucceed = hasWon;
    LoadSceneNow("scenes/UIScene");
    StepSeconds(1.5);
  }
  static bool IsAsked() { return Popups::Opened("popups/rating"); }
};

TEST_F(RatingPopupTest, WhoHasWonIsAskedOnceAllElseWasCelebrated) {
  Saved<FeatureUnlockData>().showLevelupPopup = true;
  ComeHome(true);
  CustomPopup* const level = Popups::Opened("popups/new-level");
  ASSERT_TRUE(level);
  EXPECT_FALSE(IsAsked());
  level->Close();
  StepSeconds(3);
  ASSERT_TRUE(IsAsked());
  Finger::Tap("rate");
  StepSeconds(1);
  EXPECT_FALSE(IsAsked());
  EXPECT_FALSE((*NavMenuController::instance)->IsInputBlocked());
  ComeHome(true);
  EXPECT_FALSE(IsAsked());
}

// His last victory may be of yesterday.
TEST_F(RatingPopupTest, NoDayBeginsWithTheQuestion) {
  SceneTransitionManager::IsStart = true;
  ComeHome(true);
  EXPECT_FALSE(IsAsked());
  SceneTransitionManager::IsStart = false;
  ComeHome(true);
  EXPECT_TRUE(IsAsked());
}

TEST_F(RatingPopupTest, WhoHasNeverWonIsNotAsked) {
  auto& stages = Saved<StageProgressData>();
  stages.lastUnlockedStage = stages.currentReward = 0;
  ComeHome(true);
  EXPECT_TRUE(RatingPrompt::IsWaiting());
  EXPECT_FALSE(IsAsked());
}

TEST_F(RatingPopupTest, WhoClosesTheQuestionHasPeace) {
  ComeHome(true);
  ASSERT_TRUE(IsAsked());
  Popups::Opened("popups/rating")->Close();
  StepSeconds(1);
  EXPECT_FALSE(RatingPrompt::Show());
}

TEST_F(RatingPopupTest, TheQuestionWaitsUntilHeIsAtHomeAndHasClosedEverything) {
  ComeHome(false);
  EXPECT_FALSE(IsAsked());
  Popups::Open("popups/settings");
  Saved<TrackingEventData>().lastLevelSucceed = true;
  RatingPrompt::Show();
  StepSeconds(1);
  EXPECT_FALSE(IsAsked());
  Popups::Opened("popups/settings")->Close();
  StepSeconds(1.5);
  EXPECT_TRUE(IsAsked());
}

// He may have fused a piece, or been celebrated for his victory until he left.
TEST_F(RatingPopupTest, NoDefeatIsFollowedByTheQuestion) {
  ComeHome(false);
  RatingPrompt::Show();
  StepSeconds(1.5);
  EXPECT_FALSE(IsAsked());
  ComeHome(false);
  EXPECT_FALSE(IsAsked());
  ComeHome(true);
  EXPECT_TRUE(IsAsked());
}
