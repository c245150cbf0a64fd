#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "engine/world/Camera.h"
#include "engine/world/Renderer.h"
#include "engine/world/Screen.h"
#include "player/config/RemoteFeatures.h"
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "run/world/CameraSystems.h"

using namespace engine;

namespace {

class CameraSystemsTest : public RunGame {};

// The run's bars lie over the upper edge of the screen, so he must not come so far.
TEST_F(CameraSystemsTest, TheHeroIsSeenWholeAtEachWall) {
  for (const WallInfo& wall : SaveLoadManager::remoteWallConfigData().WallInfos) {
    SCOPED_TRACE(wall.StageIndex);
    PlayStage(wall.StageIndex);
    for (const Vec2 corner : {Vec2(1, 1), Vec2(-1, -1)}) {
      hero().rigidbody().value->Object().SetPosition(
          {corner * Vec2(std::max(0.0f, wall.HalfWidth - 2), std::max(0.0f, wall.HalfHeight - 2)), 0});
      Step(3);
      const Vec3 seen = Camera::Main()->WorldToScreen(Shown(hero().position().value));
      const Vec2 part = Vec2(seen) / Screen::Size();
      EXPECT_GT(std::min(part.x, 1 - part.x), 0.15f) << part.x;
      EXPECT_GT(std::min(part.y, 1 - part.y), 0.17f) << part.y;
    }
    state.SetGameOver(false, true);
    Step();
    run().LoadMainMenu();
    for (int i = 0; i < 300 && *SceneTransitionManager::Loading; i++) Step();
  }
}

TEST_F(CameraSystemsTest, ZoomsOneAfterTheOther) {
  Play();
  game.SetZoomCamera(-40, 4, 0);
  StepSeconds(2);
  const float between = game.cameraEntity()->offset().value.z;
  EXPECT_LT(between, -30);
  EXPECT_GT(between, -40);
  game.SetZoomCamera(-45, 2, 0);
  StepSeconds(2.1);
  EXPECT_EQ(game.cameraEntity()->offset().value.z, -45);
  EXPECT_NEAR(Camera::Main()->Object().Position().z, -45, 0.01f);
}

}  // namespace
