/*
 * Walks the hero through stages with walls and checks that ground and walls are wherever he gets
 * to. In corridors he is steered by drags on the screen, far along the open axis and then against
 * a wall; in the closed arena the wall pieces are added up and creatures are put beyond them.
 * Expected sizes come from the stage's wall data, so the tests hold when these are tuned.
 */
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "player/config/RemoteFeatures.h"
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "run/world/GroundSystems.h"

using namespace engine;

namespace {

class GroundSystemsTest : public RunGame {
 protected:
  // Steers like a finger: 80 pixels from where it was put down, held there for the given time.
  // Upwards, (0, 1), the finger rests at (400, 580).
  static void Drag(Vec2 way, double seconds) {
    Press({400, 500});
    Move(Vec2(400, 500) + way * 80.0f);
    StepSeconds(seconds);
    Release(Vec2(400, 500) + way * 80.0f);
  }
};

// However far he goes along a corridor, and back: ground is below him, and its walls are seen and hold him.
TEST_F(GroundSystemsTest, GroundAndWallsGoOnForEver) {
  for (const int stage : {4, 14}) {
    SCOPED_TRACE(stage);
    const WallInfo& wall = *SaveLoadManager::remoteWallConfigData().GetWallInfo(stage);
    // The index of the open axis in a vector, 1 for y in a vertical corridor. 1 - along is then
    // the axis on which the walls stand, and half their distance from the middle.
    const int along = wall.StageWallType == StageWallType::VERTICAL ? 1 : 0;
    const float half = along == 1 ? wall.HalfWidth : wall.HalfHeight;
    const Vec2 way = along == 1 ? Vec2(0, 1) : Vec2(1, 0), across(way.y, way.x);
    PlayStage(stage);
    for (const float direction : {1.0f, -1.0f}) {
      for (int i = 0; i < 2; i++) {
        Drag(way * direction, 30);
        // After the long way he is pressed against a wall, so the next checks prove that it holds
        // him: inside it, but less than 4 units away.
        Drag(across, 8);
        const Vec3 place = hero().position().value;
        EXPECT_LT(place[1 - along], half);
        EXPECT_GT(place[1 - along], half - 4);
        const Vec2 toGround = glm::abs(Vec2(game.currentChunkEntity()->position().value - place));
        EXPECT_LE(std::max(toGround.x, toGround.y), kChunkSize / 2);
        bool isWallAhead = false, isWallBehind = false;  // whether the hero sees a wall there
        for (const GameEntity* each : game.GetGroup(GameMatcher::AllOf({GameMatcher::Wall, GameMatcher::View})).All()) {
          const Vec3 piece = each->view().gameObject->Position();
          // A piece covers the point 20 units ahead if its middle is within half a chunk of that
          // point; the same goes for 20 units behind.
          isWallAhead |= std::abs(piece[along] - place[along] - 20) <= kChunkSize / 2;
          isWallBehind |= std::abs(piece[along] - place[along] + 20) <= kChunkSize / 2;
          EXPECT_NEAR(std::abs(each->visual().gameObject->Child(0)->Position()[1 - along]), half, 0.01f);
        }
        EXPECT_TRUE(isWallAhead && isWallBehind);
      }
    }
    // Two walks one way and two back should nearly cancel out.
    EXPECT_LT(std::abs(hero().position().value[along]), 60);
    state.SetGameOver(false, true);
    Step();
    run().LoadMainMenu();
    // The next stage can start only when the menu has loaded; the limit of 300 steps keeps a stuck
    // transition from hanging the test.
    for (int i = 0; i < 300 && *SceneTransitionManager::Loading; i++) Step();
  }
}

TEST_F(GroundSystemsTest, AClosedArenaEndsAtItsCorners) {
  const WallInfo& wall = *SaveLoadManager::remoteWallConfigData().GetWallInfo(9);
  PlayStage(9);
  float seen = 0;
  for (const GameEntity* each : game.GetGroup(GameMatcher::AllOf({GameMatcher::Wall, GameMatcher::Visual})).All()) {
    if (each->visual().gameObject->IsActive()) seen += kPieceOfClosedWall;
  }
  EXPECT_EQ(seen, 2 * (wall.HalfWidth + wall.HalfHeight));
}

// A blow can throw an enemy into a wall, where no spell would reach it and its wave would never end.
TEST_F(GroundSystemsTest, WhoIsThrownIntoAWallComesBackOnItsInnerSide) {
  PlayStage(9);
  const Vec2 half(game.wallWidth().value, game.wallHeight().value);
  for (const Vec2 side : {Vec2(1, 0), Vec2(-1, 0), Vec2(0, 1), Vec2(0, -1)}) {
    GameEntity& creature = AddCreature(Vec3(side * (half - 3.0f), 0));
    StepSeconds(0.5);
    // Set down 2 units beyond the wall directly, as walking there would be stopped by the wall
    // itself.
    creature.rigidbody().value->Object().SetPosition(Vec3(side * (half + 2.0f), 0));
    StepSeconds(0.5);
    // Negative means inside, whichever the side. With a half width of 20 and the left side, a
    // creature at x = -19 is 1 away from the wall's -20, and times -1 that gives -1.
    EXPECT_LT(glm::dot(side, Vec2(creature.position().value) - side * half), 0) << side.x << " " << side.y;
  }
}

}  // namespace
