#include <cmath>

#include "Finger.h"
#include "Golden.h"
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

// Buttons of the menu behind the road don't answer.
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

// A tap would choose another island than the player sees.
TEST_F(StageRoadTest, NothingIsChosenWhileIslandsGlide) {
  Open();
  Road().Step(1);
  for (int i = 0; i < 200 && Islands().GetCurrentStage() != 4; i++) Step();
  ASSERT_EQ(Islands().GetCurrentStage(), 4);
  Road().Step(1);  // the last island has just sunk into the sea
  int gliding = 0;
  for (Step(); gliding < 200 && Islands().GetCurrentStage() != 5; Step(), gliding++) {
    Road().OnSelect();
    ASSERT_TRUE(Road().IsOpen());
    if (gliding > 0) EXPECT_FALSE(Road().midCg->catchesTouches) << gliding;
  }
  EXPECT_GT(gliding, 10);
  const auto untilItAnswers = [] {
    int frames = 0;
    for (; frames < 200 && !Road().midCg->catchesTouches; frames++) Step();
    return frames;
  };
  const int landing = untilItAnswers();
  StepSeconds(1);
  Road().Step(1);
  while (Islands().GetCurrentStage() != 6) Step();
  EXPECT_NEAR(landing, untilItAnswers(), 1) << "the island that was left behind has landed, not this one";
}

TEST_F(StageRoadTest, ItStaysClosedWhileHomeSlidesAway) {
  Saved<FeatureUnlockData>().newFeaturePopupUpgradesComplete = true;
  NavMenuController& menu = **NavMenuController::instance;
  menu.UpdatePanelPositions();
  menu.ChangePanel(4);
  while (IsBlocked()) Step();
  EXPECT_FALSE(menu.IsReady());  // home has not left the screen yet
  Islands().GetContainer(3)->model->Click();
  StepSeconds(1);
  EXPECT_FALSE(Road().IsOpen());
  EXPECT_FALSE(IsBlocked());
}

TEST_F(StageRoadTest, TheSeaFollowsTheFingerAlone) {
  Islands().UpdateChapter(4, true, 0.5f);  // sky and sea change their colours for half a second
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
  StepSeconds(0.1);         // the island still moves
  engine::App::OnBack()();  // the back key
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

// The lesson would point at a tab that has left the screen.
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

// Where the islands stand while the strip is swung, in which colours, and what the road offers meanwhile:
// golden/islands.txt.
TEST_F(StageRoadTest, IslandsMoveAndShineAsBefore) {
  const auto whole = [](float value) { return std::lround(value); };
  const auto hex = [&](const engine::Color& color) {
    return fmt::format("{:02x}{:02x}{:02x}{:02x}", whole(color.r * 255), whole(color.g * 255), whole(color.b * 255),
                       whole(color.a * 255));
  };
  std::string told;
  const auto tell = [&](const std::string& moment) {
    told += fmt::format(
        "{}: {:.2f} \"{}\" sea {} light {}{}{}{}{}{}\n", moment, Islands().Middle(), Islands().stageTitleText->Shown(),
        hex(Islands().seas[0]->color), hex(Islands().lights[0]->color), Road().leftArrow->IsActive() ? " left" : "",
        Road().rightArrow->IsActive() ? " right" : "", Road().midCg->catchesTouches ? " answers" : "",
        Road().selectButton->IsDisabled() ? " refuses" : "", Islands().scroller->takesDrags ? " can be swung" : "");
    for (int stage = 0; stage < SaveLoadManager::Refs().GetStageCount(); stage++) {
      const StageObjectContainer* place = Islands().GetContainer(stage);
      if (!place || !place->model->Object().IsActiveInTree()) continue;
      const engine::Vec2 at = place->model->Get<engine::Rect>()->AnchoredPosition();
      int flags = 0;
      if (const StageObject* island = place->GetCurrentObject()) {
        for (const engine::SceneObject* each : island->flags->Children()) flags += each->IsActive();
      }
      told += fmt::format("  {} at {},{} size {}% turned {} light {}% grey {}%{}", stage + 1, whole(at.x), whole(at.y),
                          whole(place->Object().LocalScale().x * 100), whole(place->model->Object().LocalEuler().z),
                          whole(place->look->brightness * 100), whole(place->look->grey * 100),
                          flags ? fmt::format(" {} flags", flags) : "");
      if (place->mark->Object().IsActive()) {
        told += fmt::format(" mark at {}{}", whole(place->mark->AnchoredPosition().x),
                            place->lockRt->IsActive() ? " locked" : "");
        if (place->wonRt->IsActive()) told += fmt::format(" won {}%", whole(place->wonRt->LocalScale().x * 100));
      }
      told += "\n";
    }
  };
  const auto follow = [&](const std::string& moment, std::initializer_list<double> times) {
    double now = 0;
    for (const double time : times) {
      StepSeconds(time - now, 0.02);
      now = time;
      tell(fmt::format("{}, {} s", moment, time));
    }
  };
  for (const int stage : {0, 1, 2}) Stages().stageProgress[stage] = 90;
  Stages().stageProgress[3] = 45, Stages().stageProgress[4] = 29;
  (*MainPanel::instance)->Refresh();
  StepSeconds(1);
  tell("at home");
  Road().Open();
  follow("the road opens", {0.1, 0.2, 0.4, 0.6, 1});
  Press({900, 1000});
  for (int i = 1; i <= 12; i++) {
    Move({900.0f - 60.0f * static_cast<float>(i), 1000});
    if (i % 3 == 0) tell(fmt::format("swung by {} pixels", 60 * i));
  }
  Release({180, 1000});
  follow("let go", {0.1, 0.3, 0.6, 1, 2});
  Road().Step(-1);
  follow("one back", {0.1, 0.3, 0.5, 0.7, 1, 2});
  for (const int stage : {6, 0, SaveLoadManager::Refs().GetStageCount() - 1}) {
    GoTo(stage);
    tell("at rest");
  }
  Road().OnBack();
  follow("back", {0.1, 0.3, 0.5, 1, 2});
  Islands().UpdateChapter(5, true, 0.5f);
  follow("home shows another one", {0.1, 0.3, 0.6});
  ExpectGolden("islands", told);
}
