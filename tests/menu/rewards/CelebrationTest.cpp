#include "Finger.h"
#include "base/scenes/SceneTransitionManager.h"
#include "engine/core/SceneObject.h"
#include "menu/rewards/Celebration.h"
#include "menu/shell/Features.h"
#include "menu/shell/NavMenuController.h"
#include "player/economy/CurrencyData.h"
#include "player/items/ItemKinds.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "ui/Popups.h"
#include "ui/flow/OrvellFlowHandler.h"

using namespace engine;

namespace {

class CelebrationTest : public RunGame {
 protected:
  CelebrationTest() {
    Go(SceneEnum::UI);
    StepSeconds(1);
  }
  static bool IsOpen(const char* popup) { return Popups::Opened(popup); }
  static std::string GoldShown() {
    return SceneObject::Find("wallet")->FindDescendant("gold")->FindDescendant("text")->Get<Text>()->Shown();
  }
  static constexpr Vec2 kAnywhere{200, 1500};
};

TEST_F(CelebrationTest, ALevelGivesWhatItShows) {
  const std::string before = GoldShown();
  auto& player = Saved<ConvertedPlayerData>();
  player.GainXp(ContextCategory::LevelUp, player.GetXpRequiredForNextLevel());
  StepSeconds(1.5);
  ASSERT_TRUE(IsOpen("popups/new-level"));
  EXPECT_EQ(GoldShown(), before);  // the reward has yet to fly in
  Tap(kAnywhere);                  // too early to close the popup
  StepSeconds(4);
  EXPECT_TRUE(IsOpen("popups/new-level"));
  EXPECT_TRUE(Popups::Get<Celebration>("popups/new-level")->rewards->scrollRect->horizontal) << "he may look again";
  Tap(kAnywhere);
  StepSeconds(4);
  EXPECT_FALSE(IsOpen("popups/new-level"));
  EXPECT_TRUE(IsOpen("popups/new-feature"));  // talents come with the second one
  EXPECT_EQ(GoldShown(), std::to_string(ToInt(Saved<CurrencyData>().gold)));
  EXPECT_NE(GoldShown(), before);
}

// He has closed the game at the first of them.
TEST_F(CelebrationTest, WhatANewLevelOpensIsPresentedAlsoAfterARestart) {
  auto& player = Saved<ConvertedPlayerData>();
  player.GainXp(ContextCategory::LevelUp, player.GetXpRequiredForNextLevel());
  for (const char* popup : {"popups/new-level", "popups/new-feature"}) {
    StepSeconds(4);
    ASSERT_TRUE(IsOpen(popup)) << popup;
    if (Saved<FeatureUnlockData>().showLevelupPopup)
      Saved<FeatureUnlockData>().showNewFeaturePopupUpgrades = false;  // as in saves of earlier versions
    CloseAndStartAgain();
    Go(SceneEnum::UI);
    StepSeconds(4);
    ASSERT_TRUE(IsOpen(popup)) << popup;
    Tap(kAnywhere);
  }
}

TEST_F(CelebrationTest, SoIsWhatTheFirstVictoryOpens) {
  orvell::OrvellFramework::Settings().skipTutorial = true;
  Saved<StageProgressData>().UnlockNextStage();
  Saved<StageProgressData>().showNewStagePopup = false;
  std::make_shared<ItemKey>()->Gain(ContextCategory::Null);
  Saved<StageProgressData>().GainEndGameRewards(ItemList::New());
  for (int i = 0; i < 2; i++) {  // he closes the game at his results, then as the shop is presented
    CloseAndStartAgain();
    Go(SceneEnum::UI);
    StepSeconds(3);
    EXPECT_TRUE(IsOpen("popups/new-feature"));
  }
}

TEST_F(CelebrationTest, EachLevelIsSeenBeforeATapClosesIt) {
  Saved<FeatureUnlockData>().newFeaturePopupUpgradesComplete = true;  // prevents other arrivals
  orvell::OrvellFramework::Settings().skipTutorial = true;
  auto& player = Saved<ConvertedPlayerData>();
  for (int level = 2; level < 4; level++) {
    player.GainXp(ContextCategory::LevelUp, player.GetXpRequiredForNextLevel());
    StepSeconds(1.5);
    Tap(kAnywhere);
    StepSeconds(0.5);
    EXPECT_TRUE(IsOpen("popups/new-level")) << level;
    StepSeconds(5);
    Tap(kAnywhere);
    StepSeconds(3);
    EXPECT_FALSE(IsOpen("popups/new-level")) << level;
  }
}

TEST_F(CelebrationTest, AFeatureIsPresentedOnce) {
  orvell::OrvellFramework::Settings().skipTutorial = true;
  Saved<ConvertedPlayerData>().level = Saved<ConvertedPlayerData>().unflowedLevel = 2;
  Features::CanShowNewFeatures();
  StepSeconds(0.9);
  ASSERT_TRUE(IsOpen("popups/new-feature"));
  EXPECT_TRUE((*NavMenuController::instance)->IsInputBlocked() || *CustomPopup::count > 0);
  StepSeconds(2);
  Press(kAnywhere);  // a press is enough, without the release
  StepSeconds(2);
  Release(kAnywhere);
  EXPECT_FALSE(IsOpen("popups/new-feature"));
  EXPECT_TRUE(Saved<FeatureUnlockData>().newFeaturePopupUpgradesComplete);
  StepSeconds(2);
  EXPECT_FALSE(IsOpen("popups/new-feature"));
  EXPECT_FALSE((*NavMenuController::instance)->IsInputBlocked());
}

// Its picture still flies to its place, and the lock there has yet to spring.
TEST_F(CelebrationTest, TheNextTapAfterAFeatureHasAnAnswer) {
  orvell::OrvellFramework::Settings().skipTutorial = true;
  Saved<FeatureUnlockData>().newFeaturePopupShopComplete = true;
  NavMenuController& menu = **NavMenuController::instance;
  menu.UpdatePanelPositions();
  menu.UpdateLocks();
  const auto close = [] {
    Saved<FeatureUnlockData>().newFeaturePopupUpgradesComplete = false;
    Saved<ConvertedPlayerData>().level = Saved<ConvertedPlayerData>().unflowedLevel = 2;
    Features::RunIsOver();
    Features::CanShowNewFeatures();
    StepSeconds(3);
    ASSERT_TRUE(IsOpen("popups/new-feature"));
    Tap(kAnywhere);
    StepSeconds(0.6);
    EXPECT_TRUE(OrvellFlowHandler::IsFlowing());
  };
  close();
  Finger::Tap("shop");
  StepSeconds(1);
  EXPECT_EQ(menu.currentPanelIndex, 0);
  Finger::Tap("battle");
  StepSeconds(2);
  close();
  Finger::Tap("upgrades");  // what has just opened
  StepSeconds(1);
  EXPECT_EQ(menu.currentPanelIndex, 4);
  Finger::Tap("battle");
  StepSeconds(2);
  close();
  Finger::Tap("play");
  Step(3);
  EXPECT_TRUE(*SceneTransitionManager::Loading);
}

}  // namespace
