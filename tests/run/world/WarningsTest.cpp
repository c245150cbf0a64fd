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

}  // namespace
