#include "base/save/SaveLoadManager.h"
#include "engine/core/SceneObject.h"
#include "player/config/GameSettings.h"
#include "run/RunGame.h"
#include "run/world/Warnings.h"

namespace {

class WarningsTest : public RunGame {};

TEST_F(WarningsTest, OneGoesWithWhoFallsBeforeHeStrikes) {
  Play();
  GameEntity& enemy = AddCreature({5, 0, 0});
  Step(3);
  Warnings::Show(enemy, SaveLoadManager::Refs().smashTargetRef, {0, 0, 0});
  Step();
  const engine::Ref<engine::SceneObject> shape = enemy.skillTargetObject().value;
  EXPECT_TRUE(shape->IsActive());
  enemy.gettingDestroyed(true);
  Step(2);
  EXPECT_FALSE(shape && shape->IsActive());
}

TEST_F(WarningsTest, EachBeginsEmptyHoweverTheLastOneEnded) {
  Play();
  for (int i = 0; i < 3; i++) {
    GameEntity& enemy = AddCreature({5, 0, 0});
    Step(3);
    Warnings::Show(enemy, SaveLoadManager::Refs().smashTargetRef, {0, 0, 0});
    Step();
    EXPECT_EQ(enemy.skillTargetObject().value->Child(0)->LocalScale(), engine::Vec3(0)) << i;
    Warnings::Fill(enemy, 1);
    Warnings::Hide(enemy);
    enemy.gettingDestroyed(true);
    Step(2);
  }
}

}  // namespace
