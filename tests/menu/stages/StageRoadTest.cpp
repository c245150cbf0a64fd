#include "Finger.h"
#include "base/scenes/SceneTransitionManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/texts/LanguageManager.h"
#include "engine/App.h"
#include "engine/content/SceneLoading.h"
#include "engine/core/SceneObject.h"
#include "menu/home/MainPanel.h"
#include "menu/shell/NavMenuController.h"
#include "player/PlayerTest.h"
#include "player/config/StageData.h"
#include "player/economy/CurrencyData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TutorialData.h"
#include "ui/CustomPopup.h"
#include "ui/CustomTooltip.h"
#include "ui/ToastManager.h"

// The choice of a stage, by a player who has opened six.
class StageRoadTest : public PlayerTest {
 protected:
  StageRoadTest() {
    PlayerStart::MakeServices();
    Stages().lastUnlockedStage = 5;
    Stages().currentStageIndex = 3;
    Saved<FeatureUnlockData>().newFeaturePopupHeroComplete = Saved<TutorialData>().heroTutorialDone = true;
    engine::LoadSceneNow("scenes/UIScene");
    StepSeconds(1);
  }
  static StageProgressData& Stages() { return Saved<StageProgressData>(); }
  static StageRoad& Road() { return *(*MainPanel::instance)->stageRoad; }
  static StageUIManager& Islands() { return **StageUIManager::instance; }
  static bool IsBlocked() { return (*NavMenuController::instance)->IsInputBlocked(); }
  static void Open() {
    Road().Open();
    StepSeconds(0.6);
  }
  // The thumb swings the strip so many islands to the left.
  static void Swipe(int islands, float height = 1000) {
    const engine::Vec2 from{900, height};
    Press(from);
    for (int i = 1; i <= 10; i++) Move(from - engine::Vec2(60 * islands * i / 10, 0));
    StepSeconds(0.2);
    Release(from - engine::Vec2(60 * islands, 0));
  }
  static void GoTo(int stage) {
    Islands().scroller->GlideTo(stage);
    StepSeconds(2.5);
  }
};

TEST_F(StageRoadTest, ATapOnTheIslandOpensItAndBackClosesIt) {
  Tap(engine::Vec2(Islands().GetContainer(3)->model->Object().Position()) + engine::Vec2(0, 250));
  StepSeconds(0.6);
  EXPECT_TRUE(Road().IsOpen());
  EXPECT_TRUE(IsBlocked()) << "tabs and panels must not answer";
  EXPECT_EQ(*CustomPopup::count, 1);
  Tap(engine::Vec2(engine::SceneObject::Find("back")->Position()) + engine::Vec2(70, 70));
  StepSeconds(1);
  EXPECT_FALSE(Road().IsOpen());
  EXPECT_FALSE(Road().content->IsActive());
  EXPECT_FALSE(IsBlocked());
  EXPECT_EQ(*CustomPopup::count, 0);
}

// The menu behind it doesn't.
TEST_F(StageRoadTest, AllThatIsOnItAnswers) {
  Stages().currentStageIndex = 1;
  (*MainPanel::instance)->Refresh();
  Open();
  const engine::SceneObject& skill = *Road().spells->Object().Child(1);
  const auto& tip = *skill.FindDescendant("tip")->Get<CustomTooltip>();
  Tap(engine::Vec2(skill.Position()));
  StepSeconds(0.5);
  EXPECT_TRUE(tip.GetIsOpen());
  Tap(engine::Vec2(Road().rightArrow->Position()));
  StepSeconds(2);
  EXPECT_EQ(Islands().GetCurrentStage(), 2);
  Tap(engine::Vec2(engine::SceneObject::Find("play")->Position()));
  StepSeconds(1);
  EXPECT_FALSE(*SceneTransitionManager::Loading);
}

TEST_F(StageRoadTest, ItIsSwungFromWhereTheThumbRests) {
  Open();
  Swipe(8, 560);
  StepSeconds(2);
  EXPECT_EQ(Islands().GetCurrentStage(), 4);
}

TEST_F(StageRoadTest, ATapOnTheIslandThatIsShownLeavesItInTheSea) {
  Open();
  Islands().GetContainer(3)->model->Click();
  Step(2);
  EXPECT_TRUE(Road().midCg->catchesTouches) << "it was lifted";
}

TEST_F(StageRoadTest, EachTapOnAnArrowCounts) {
  Open();
  const engine::Vec2 arrow(Road().rightArrow->Position());
  for (int i = 0; i < 5; i++) {
    Tap(arrow);
    StepSeconds(0.2);
  }
  StepSeconds(2);
  EXPECT_EQ(Islands().GetCurrentStage(), 8);
  const int last = SaveLoadManager::Refs().GetStageCount() - 1;
  for (const int stage : {last, last - 1, 0}) {
    GoTo(stage);
    EXPECT_EQ(Road().leftArrow->IsActive(), stage > 0) << stage;
    EXPECT_EQ(Road().rightArrow->IsActive(), stage < last) << stage;
  }
}

TEST_F(StageRoadTest, ItStaysClosedWhileHomeSlidesAway) {
  Saved<FeatureUnlockData>().newFeaturePopupUpgradesComplete = true;
  NavMenuController& menu = **NavMenuController::instance;
  menu.UpdatePanelPositions();
  menu.ChangePanel(4);
  while (IsBlocked()) Step();
  EXPECT_FALSE(menu.IsReady());  // home is still seen
  Islands().GetContainer(3)->model->Click();
  StepSeconds(1);
  EXPECT_FALSE(Road().IsOpen());
  EXPECT_FALSE(IsBlocked());
}

TEST_F(StageRoadTest, TheSeaFollowsTheFingerAlone) {
  Islands().UpdateChapter(4, true, 0.5f);  // it is on its way to other colours
  StepSeconds(0.1);
  Islands().BlendSea(3, 4, 0.5f);
  const engine::Color sea = Islands().seas[0]->color;
  StepSeconds(0.1);
  EXPECT_EQ(Islands().seas[0]->color, sea);
}

TEST_F(StageRoadTest, WhatIsChosenIsPlayedNext) {
  Open();
  GoTo(4);
  EXPECT_EQ(Islands().GetCurrentStage(), 4);
  EXPECT_FALSE(Road().selectButton->IsDisabled());
  Road().OnSelect();
  StepSeconds(1);
  EXPECT_FALSE(Road().IsOpen());
  EXPECT_EQ(Stages().GetCurrentStageIndex(), 4);
  EXPECT_EQ(Islands().GetCurrentStage(), 4);
  EXPECT_EQ(Islands().sentence->Shown(), LanguageManager::GetString(StageData::SentenceKey(4)));
}

TEST_F(StageRoadTest, BackReturnsToTheStageThatWasChosen) {
  Open();
  GoTo(5);
  Islands().scroller->GlideTo(1);
  StepSeconds(0.1);         // still on its way
  engine::App::OnBack()();  // by the key
  StepSeconds(1);
  EXPECT_EQ(Islands().GetCurrentStage(), 3);
  EXPECT_NEAR(Islands().Middle(), 3, 0.01);
  EXPECT_FALSE(IsBlocked());
}

TEST_F(StageRoadTest, LockedStagesTellWhatOpensThem) {
  struct {
    int lastUnlocked, shown;
    bool isFree, hasLock;
  } const cases[] = {{1, 2, false, true}, {1, 0, false, true}, {1, 1, true, false},
                     {2, 0, true, false}, {5, 0, true, false}, {5, 6, false, false}};
  for (const auto& [lastUnlocked, shown, isFree, hasLock] : cases) {
    const testing::ScopedTrace trace(__FILE__, __LINE__, std::to_string(lastUnlocked) + ", " + std::to_string(shown));
    Stages().lastUnlockedStage = Stages().currentStageIndex = lastUnlocked;
    (*MainPanel::instance)->Refresh();
    Open();
    GoTo(shown);
    EXPECT_EQ(Road().selectButton->IsDisabled(), !isFree);
    EXPECT_EQ(Road().selectLock->IsActive(), hasLock);
    Road().OnSelect();
    EXPECT_EQ(Road().IsOpen(), !isFree);
    EXPECT_EQ(Stages().GetCurrentStageIndex(), isFree ? shown : lastUnlocked);
    Road().OnBack();
    StepSeconds(1);
  }
  EXPECT_TRUE(*ToastManager::instance);
}

// One thumb rests on the islands while the other leaves and comes back.
TEST_F(StageRoadTest, AThumbThatStaysOnTheStripDisturbsNothing) {
  Open();
  Press({900, 1000});
  Move({800, 1000});
  Road().OnBack();
  StepSeconds(0.6);
  Road().Open();
  StepSeconds(0.1);
  Release({800, 1000});
  StepSeconds(1);
  EXPECT_TRUE(Finger::Find("back"));
  EXPECT_TRUE(Islands().scroller->takesDrags);
}

// It would point at a tab that has left the screen.
TEST_F(StageRoadTest, ALessonWaitsUntilItIsClosed) {
  Saved<FeatureUnlockData>().newFeaturePopupUpgradesComplete = true;
  Saved<ConvertedPlayerData>().level = Saved<ConvertedPlayerData>().unflowedLevel = 2;
  Open();
  Saved<CurrencyData>().gold = 10000;
  Saved<TutorialData>().CheckAllTutorials();
  StepSeconds(1);
  EXPECT_TRUE(Finger::Find("selectButton"));
  Road().OnBack();
  StepSeconds(3);
  EXPECT_TRUE(Finger::Find("press")) << "the lesson's";
}

// Opened again while it closes, and left while islands still move.
TEST_F(StageRoadTest, NothingStaysBehindWhenThePlayerIsQuick) {
  for (const double pause : {0.05, 0.2, 0.38, 0.45}) {
    Road().Open();
    StepSeconds(pause);
    Road().OnBack();
    StepSeconds(pause);
    Road().Open();
    StepSeconds(0.6);
    EXPECT_TRUE(Road().content->IsActive());
    Swipe(8);
    StepSeconds(pause);
    Road().OnBack();
    StepSeconds(3);
    EXPECT_FALSE(IsBlocked());
    EXPECT_EQ(*CustomPopup::count, 0);
    EXPECT_EQ(Islands().GetCurrentStage(), 3);
    EXPECT_NEAR(Islands().Middle(), 3, 0.01);
  }
}
