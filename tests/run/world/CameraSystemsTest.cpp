#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "engine/world/Camera.h"
#include "engine/world/Renderer.h"
#include "engine/world/Screen.h"
#include "player/config/RemoteFeatures.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "run/world/CameraSystems.h"

using namespace engine;

namespace {

class CameraSystemsTest : public RunGame {
 protected:
  void Leave() {
    state.SetGameOver(false, true);
    Step();
    run().LoadMainMenu();
    for (int i = 0; i < 300 && *SceneTransitionManager::Loading; i++) Step();
  }
};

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
      EXPECT_GT(std::min(part.y, 1 - part.y), 0.3f) << part.y;  // the hero isn't below the thumb that leads him
    }
    Leave();
  }
}

// The camera stops where enough of the land behind the wall is visible. Without a wall it goes on.
TEST_F(CameraSystemsTest, StopsAtTheWalls) {
  constexpr float kBeyond = 5;
  for (const WallInfo& wall : SaveLoadManager::remoteWallConfigData().WallInfos) {
    PlayStage(wall.StageIndex);
    Saved<ConvertedPlayerData>().currentStageWallInfo->WallCamOffset = kBeyond;
    const Vec2 half(wall.StageWallType == StageWallType::HORIZONTAL ? 0 : wall.HalfWidth,
                    wall.StageWallType == StageWallType::VERTICAL ? 0 : wall.HalfHeight);
    for (const Vec2 side : {Vec2(1, 0), Vec2(-1, 0), Vec2(0, 1), Vec2(0, -1)}) {
      SCOPED_TRACE(fmt::format("stage {}, side {} {}", wall.StageIndex, side.x, side.y));
      const float toWall = glm::dot(half, glm::abs(side));
      const auto seenWhenHeIsAt = [&](float distance) {
        hero().rigidbody().value->Object().SetPosition(Vec3(side * distance, 0));
        Step(3);
        const Vec3 camera = Camera::Main()->Object().Position();
        return glm::dot(Vec2(Camera::Main()->ViewportToWorld(side / 2.0f + 0.5f, -camera.z)), side);
      };
      const float near = seenWhenHeIsAt(toWall > 0 ? toWall - 3 : 50),
                  far = seenWhenHeIsAt(toWall > 0 ? toWall - 2 : 51);
      if (toWall > 0) {
        EXPECT_NEAR(near, toWall + kBeyond, 0.01f);
        EXPECT_NEAR(far, near, 0.01f);
      } else {
        EXPECT_NEAR(far, near + 1, 0.01f);
      }
    }
    Leave();
  }
}

// Enemies must not appear before the player's eyes.
TEST_F(CameraSystemsTest, WhatItWillSeeOrStillSeesCountsAsSeen) {
  Play();
  const float near = state.screenBounds().yBound;
  game.SetZoomCamera(-60, 2, 0);
  Step(2);
  const float far = state.screenBounds().yBound;
  EXPECT_GT(far, near + 5);
  StepSeconds(2.1);
  game.SetZoomCamera(-30, 1, 0);
  Step(2);
  EXPECT_EQ(state.screenBounds().yBound, far);
  StepSeconds(1.1);
  EXPECT_EQ(state.screenBounds().yBound, near);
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
