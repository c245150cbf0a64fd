#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "run/state/RunKind.h"
#include "run/waves/BossRush.h"

namespace {

class RunKindTest : public RunGame {
 protected:
  void End(bool success) {
    state.SetGameOver(success, false);
    Step();
  }
};

// A victory opens the next stage for the player, while this run still shows its results.
TEST_F(RunKindTest, ARunStaysOnItsStageUntilTheNextOneBegins) {
  Play();
  Step();
  state.ReplaceWave(89);
  End(true);
  EXPECT_EQ(StageProgressData::CurrentStage(), 1);
  EXPECT_EQ(RunKind::Current().stage, 0);
  run().LoadMainMenu();
  StepSeconds(3);
  Play();
  EXPECT_EQ(RunKind::Current().stage, 1);
  EXPECT_FALSE(RunKind::Current().isContinued);
  StepSeconds(0.5);
  CloseAndStartAgain();
  Play();
  EXPECT_TRUE(RunKind::Current().isContinued);
}

// The run stays the first one when it is continued, and no other does.
TEST_F(RunKindTest, TheFirstRunIsOneUntilAnotherBegins) {
  SaveLoadManager::SetTutorialComplete(false);
  Play();
  SaveLoadManager::SetTutorialComplete(true);
  for (const bool isFirst : {true, false}) {
    StepSeconds(0.5);
    CloseAndStartAgain();
    Play();
    EXPECT_TRUE(RunKind::Current().isContinued);
    EXPECT_EQ(RunKind::Current().IsTutorial(), isFirst);
    End(false);
    run().LoadMainMenu();
    StepSeconds(3);
    Play();
    EXPECT_FALSE(RunKind::Current().IsTutorial());
  }
}

TEST_F(RunKindTest, ABossRushIsOneUntilItIsLeft) {
  BossRush::Begin(0);
  for (int i = 0; i < 600 && *SceneTransitionManager::Loading; i++) Step();
  End(false);
  EXPECT_FALSE(Saved<GameStateSaveData>().IsDailyMode());  // already the next run's record
  EXPECT_TRUE(RunKind::Current().IsBossRush() && RunKind::Current().Rush());
  run().LoadMainMenu();
  StepSeconds(3);
  Play();
  EXPECT_FALSE(RunKind::Current().IsBossRush() || RunKind::Current().Rush());
}

}  // namespace
