#include "engine/world/Picture.h"
#include "run/RunGame.h"

using namespace engine;

namespace {

class DaytimeTest : public RunGame {
 protected:
  static Color Light() { return GetSceneLight().light; }
};

TEST_F(DaytimeTest, ARunBeginsInFullLightAndLeavesNoDuskBehind) {
  Play();
  StepSeconds(0.5);
  EXPECT_EQ(Light(), Color());
  state.ReplaceWave(85);
  Step();
  EXPECT_LT(Light().r, 0.9f);
  EXPECT_GT(Light().b, Light().r);
  state.SetGameOver(false, true);
  Step();
  run().LoadMainMenu();
  for (int i = 0; i < 300 && *SceneTransitionManager::Loading; i++) Step();
  EXPECT_EQ(Light(), Color());
}

TEST_F(DaytimeTest, WhereItIsNightAnywayTheCrowdStaysVisible) {
  PlayStage(4);  // a stage with a graveyard
  state.ReplaceWave(85);
  Step();
  EXPECT_GT(Light().r, 0.9f);
}

TEST_F(DaytimeTest, DuskFallsOnTheGroundAndOnNobodyWhoWalksThere) {
  Play();
  state.ReplaceWave(85);
  GameEntity& creature = AddCreature({6, 0, 0});
  Step();
  EXPECT_FALSE(creature.visual().gameObject->Get<Picture>()->isLit);
}

TEST_F(DaytimeTest, AnAutumnOrchardEndsItsDayInGold) {
  PlayStage(1);
  state.ReplaceWave(85);
  Step();
  EXPECT_GT(Light().r, Light().b);
}

}  // namespace
