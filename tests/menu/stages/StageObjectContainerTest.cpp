#include "engine/content/Template.h"
#include "engine/core/Log.h"
#include "menu/stages/StageObjectContainer.h"
#include "player/PlayerTest.h"
#include "player/config/GameSettings.h"

class StageObjectContainerTest : public PlayerTest {
 protected:
  StageObjectContainer& island =
      *engine::Assets::Load<engine::Template>("screens/island")->Make<StageObjectContainer>();

  std::string Shown() {
    StepSeconds(0.2f);
    const engine::SceneObject& shown = island.look->Object();
    return shown.ChildCount() == 1 ? shown.Child(0)->Name() : "";
  }
};

TEST_F(StageObjectContainerTest, EveryStageHasOne) {
  for (int stage = 0; stage < SaveLoadManager::Refs().GetStageCount(); stage++) {
    island.Show(stage);
    EXPECT_NE(Shown(), "") << stage;
  }
}

TEST_F(StageObjectContainerTest, ItIsThatOfTheGroundUnlessTheStageHasItsOwn) {
  island.Show(0);
  EXPECT_EQ(Shown(), "meadow");
  island.Show(4);
  EXPECT_EQ(Shown(), "graveyard");
  island.Show(2);
  EXPECT_EQ(Shown(), "woods");
}

TEST_F(StageObjectContainerTest, OneThatComesBackIsThereAtOnce) {
  for (const int stage : {4, 10}) {
    island.Show(stage);
    StepSeconds(0.2f);
  }
  island.Show(4);
  EXPECT_TRUE(island.GetCurrentObject());
}

TEST_F(StageObjectContainerTest, TheLastOneAskedForStays) {
  island.Show(4);
  island.Show(10);
  EXPECT_EQ(Shown(), "snow");
  for (const int stage : {4, 9, 4}) island.Show(stage);
  EXPECT_EQ(Shown(), "graveyard") << "there are two of them";
}

// The first load failed, as without a network.
TEST_F(StageObjectContainerTest, OneThatFailedToLoadComesWhenItIsShownAgain) {
  const GameSettings whole = SaveLoadManager::Refs();
  GameSettings broken = whole;
  broken.stageDataRefs = whole.stageDataRefs.Copy();
  broken.stageDataRefs[4] = "stages/nowhere";
  SaveLoadManager::SetRefs(std::make_shared<GameSettings>(broken));
  const engine::Log::Capture log;
  island.Show(4);
  EXPECT_EQ(Shown(), "");
  SaveLoadManager::SetRefs(std::make_shared<GameSettings>(whole));
  island.Show(4);
  EXPECT_EQ(Shown(), "graveyard");
}
