#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "player/config/RemoteFeatures.h"
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "run/world/SyncPositionSystem.h"

using namespace engine;

namespace {

class SyncPositionSystemTest : public RunGame {
 protected:
  GameEntity& Stand(Vec3 place) {
    GameEntity& creature = AddCreature(place);
    creature.isIgnoreDirection(true);
    creature.ReplaceSpeed(0);
    return creature;
  }
  std::vector<GameEntity*> Close() const {
    std::vector<GameEntity*> close;
    for (GameEntity* each : game.closeEnemies().list) close.push_back(each);
    return close;
  }
};

TEST_F(SyncPositionSystemTest, ListsWhoIsCloseNearestFirst) {
  Play();
  GameEntity &far = Stand({8, 0, 0}), &near = Stand({0, 3, 0}), &middle = Stand({-5, 0, 0});
  Stand({0, -9.1f, 0});
  GameEntity& edge = Stand({0, 9, 0});
  GameEntity& boss = Stand({-14.5f, 0, 0});
  boss.isBoss(true);
  boss.AddRadius(1);
  Step(2);
  EXPECT_EQ(Close(), (std::vector<GameEntity*>{&near, &middle, &far, &boss, &edge}));
  EXPECT_TRUE(near.isClosestEnemy());
  EXPECT_EQ(hero().distanceToPlayerSqr().value, 0);

  // At most ten.
  for (int i = 0; i < 9; i++)
    Stand(RotateAround({6 + 0.2f * static_cast<float>(i), 0, 0}, Vec3(0), 20.0f + 30 * static_cast<float>(i)));
  Step(2);
  const auto close = Close();
  EXPECT_EQ(close.size(), 10);
  for (size_t i = 1; i < close.size(); i++) {
    EXPECT_LE(close[i - 1]->distanceToPlayerSqr().value, close[i]->distanceToPlayerSqr().value + 1);
  }
}

TEST_F(SyncPositionSystemTest, WhoWasLeftBehindComesBackOrIsGone) {
  Play();
  GameEntity &usual = Stand({40, 0, 0}), &fixed = Stand({0, 45, 0});
  fixed.isFixedTeleport(true);
  const ecs::EntityRef<GameEntity> runner = &Stand({-40, 0, 0}), shooter = &Stand({0, -40, 0});
  runner->isRunner1(true);
  runner->AddXpAmount(3);
  shooter->isRanged(true);
  shooter->AddRange(5);
  GameEntity &boss = Stand({0, -41, 0}), &guard = Stand({0, -42, 0});
  boss.isBoss(true), guard.isGuardian(true);
  Step(3);
  EXPECT_FALSE(runner);
  EXPECT_EQ(game.GetGroup(GameMatcher::Xp).Count(), 0);  // an enemy that gets away takes its reward along
  EXPECT_EQ(shooter->position().value.y, -40);
  EXPECT_EQ(boss.position().value.y, -41);
  EXPECT_EQ(guard.position().value.y, -42);
  const float distance = glm::length(usual.position().value);
  EXPECT_GE(distance, 17.9f);
  EXPECT_LE(distance, 30.1f);
  EXPECT_NEAR(fixed.position().value.y, 30, 0.5f);
  EXPECT_EQ(usual.view().gameObject->Position(), usual.position().value);
}

TEST_F(SyncPositionSystemTest, ACircleSlowsShotsAsLongAsTheyAreInIt) {
  Play();
  game.isProjectileAura(true);
  game.projectileAuraEntity()->AddSize(1);
  GameEntity& shot = Stand({9, 0, 0});
  shot.isEnemy(false);
  shot.isProjectile(true), shot.isRanged(true);
  shot.ReplaceSpeed(9), shot.AddTargetSpeed(6);
  Step(2);
  for (const auto& [distance, speed] : {std::pair(9.0f, 9.0f), {5, 3}, {7.6f, 3}, {9, 9}, {5, 3}}) {
    shot.rigidbody().value->Object().SetPosition(hero().position().value + Vec3(distance, 0, 0));
    Step(3);
    EXPECT_FLOAT_EQ(shot.speed().value, speed) << distance;
    EXPECT_FLOAT_EQ(shot.targetSpeed().value, speed * 2 / 3) << "which it would slow down to";
  }
}

// In a closed arena, and in both kinds of corridors.
TEST_F(SyncPositionSystemTest, NobodyComesBackBehindAWall) {
  for (const int stage : {4, 9, 14}) {
    SCOPED_TRACE(stage);
    const WallInfo& wall = *SaveLoadManager::remoteWallConfigData().GetWallInfo(stage);
    PlayStage(stage);
    const bool isCorridor = wall.StageWallType != StageWallType::CLOSED;
    std::vector<GameEntity*> left;
    for (int i = 0; i < 20; i++) left.push_back(&Stand({40 + i, 40 + i, 0}));
    Step(3);
    for (const GameEntity* each : left) {
      const Vec3 place = each->position().value;
      if (wall.StageWallType != StageWallType::HORIZONTAL) EXPECT_LT(std::abs(place.x), wall.HalfWidth - 1);
      if (wall.StageWallType != StageWallType::VERTICAL) EXPECT_LT(std::abs(place.y), wall.HalfHeight - 1);
      if (isCorridor) EXPECT_GT(glm::length(place), 17.9f);
      EXPECT_TRUE(each->hasScaleTween());  // the enemy grows, since the player may see the place
    }
    state.SetGameOver(false, true);
    Step();
    run().LoadMainMenu();
    for (int i = 0; i < 300 && *SceneTransitionManager::Loading; i++) Step();
  }
}

TEST_F(SyncPositionSystemTest, ABoxNearerThanAllEnemiesIsTheClosestTarget) {
  Play();
  GameEntity& enemy = Stand({4, 0, 0});
  Step(2);
  GameEntity& box = *game.CreateEntity();
  box.isContainer(true);
  box.AddPosition({0, 2, 0});
  Step();
  EXPECT_TRUE(box.isClosestEnemy());
  EXPECT_FALSE(enemy.isClosestEnemy());
  EXPECT_EQ(box.distanceToPlayerSqr().value, 4);
  box.gettingDestroyed(true);
  Step(2);
  EXPECT_TRUE(enemy.isClosestEnemy());
}

TEST_F(SyncPositionSystemTest, SpellsCanAimAtBoxesAndNobodyIsStoppedByThem) {
  Play();
  Disarm();
  GameEntity& box = *game.CreateEntity();
  box.isContainer(true);
  box.AddPosition({3, 0, 0});
  box.AddPrefab("Container");
  box.AddPhysicsPrefab(SaveLoadManager::Refs().ingameAssetRefs.containerPhysicsObjectRef);
  Step(2);
  EXPECT_EQ(Close(), std::vector<GameEntity*>{&box});
  Press({400, 500});
  Move({480, 500});
  StepSeconds(2);
  EXPECT_GT(hero().position().value.x, 5);
  EXPECT_EQ(box.position().value, Vec3(3, 0, 0));
}

TEST_F(SyncPositionSystemTest, ACounterspellThrowsShotsBack) {
  Play();
  game.isUlti(true);
  GameEntity& ulti = *game.ultiEntity();
  ulti.ReplaceUltiStar(5);
  ulti.ReplaceSize(1);
  ulti.ReplaceDamage(70);
  ulti.ReplaceCooldown(10);
  ulti.ReplaceLastActiveTime(0);
  hero().isCounterspelling(true);
  for (const float distance : {3.5f, 2.0f}) {
    GameEntity& shot = *game.CreateEntity();
    shot.isProjectile(true);
    shot.isRanged(true);
    shot.AddPosition({distance, 0, 0});
    shot.AddDirection({0, 1, 0});
    shot.AddSpeed(0);
    shot.AddSize(2);
    shot.AddPhysicsPrefab("run/physics/enemy-shot");
  }
  Step(2);
  const auto answers = game.GetGroup(GameMatcher::AllOf({GameMatcher::Projectile, GameMatcher::PierceCount}));
  ASSERT_EQ(answers.Count(), 1);
  const GameEntity& answer = *answers.At(0);
  EXPECT_EQ(answer.damage().value, 70);
  EXPECT_EQ(answer.size().value, 2);
  EXPECT_EQ(answer.direction().value, Vec3(0, -1, 0));
  EXPECT_EQ(answer.prefab().name, "ReflectedProjectile");
  EXPECT_EQ(ulti.lastActiveTime().value, -5);
}

// A creature that is built wrongly is logged, and the others go on.
TEST_F(SyncPositionSystemTest, AFaultyCreatureStopsNobodyElse) {
  Play();
  const Log::Capture log;
  GameEntity& faulty = Stand({5, 5, 0});
  faulty.isRanged(true);  // a ranged enemy without a range: a fault
  GameEntity& hunter = AddCreature({6, 0, 0});
  StepSeconds(1);
  EXPECT_LT(hunter.position().value.x, 5);
  EXPECT_TRUE(log.Contains("has no Range"));
}

}  // namespace
