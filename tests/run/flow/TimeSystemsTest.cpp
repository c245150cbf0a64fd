#include "TestGame.h"
#include "run/flow/TimeSystems.h"

namespace {

class DelayedActionTest : public TestGame {
 protected:
  DelayedActionTest() { state.ReplaceTime(0); }

  void Delay(float seconds, std::function<bool(GameEntity*)> action) {
    Contexts::sharedInstance().game.CreateEntity()->AddDelayedAction(std::move(action), seconds);
  }
  void PassAt(float seconds) {
    state.ReplaceTime(seconds);
    system.Execute();
  }

  GameStateContext& state = Contexts::sharedInstance().gameState;
  DelayedActionSystem system{Contexts::sharedInstance()};
};

TEST_F(DelayedActionTest, IsCalledWhenItIsDueUntilItIsDone) {
  int calls = 0;
  Delay(1, [&](GameEntity*) { return ++calls == 2; });
  for (const auto& [time, expected] : {std::pair(0.9f, 0), {1, 1}, {1.1f, 2}, {1.2f, 2}}) {
    PassAt(time);
    EXPECT_EQ(calls, expected) << time;
  }
}

TEST_F(DelayedActionTest, ThatFailsKeepsNobodyWaiting) {
  int failures = 0, calls = 0;
  Delay(1, [&](GameEntity*) -> bool { throw engine::Error("attempt " + std::to_string(++failures)); });
  Delay(1, [&](GameEntity*) { return ++calls > 0; });
  for (int i = 0; i < 3; i++) PassAt(1);
  EXPECT_EQ(failures, 1);
  EXPECT_EQ(calls, 1);
}

// Looks and bodies may appear later than their entity.
TEST_F(TestGame, LooksAndBodiesComeInTheirTime) {
  Contexts& contexts = Contexts::sharedInstance();
  DelayedPrefabSystem system(contexts);
  GameEntity &seen = *contexts.game.CreateEntity(), &touched = *contexts.game.CreateEntity();
  seen.AddDelayedPrefab("Frostbolt", {}, 2);
  touched.AddDelayedPrefab("", "run/physics/shot", 3);
  for (const auto& [time, isSeen, isTouched] : {std::tuple(1.9f, false, false), {2, true, false}, {3, true, true}}) {
    contexts.gameState.ReplaceTime(time);
    system.Execute();
    EXPECT_EQ(seen.hasPrefab(), isSeen) << time;
    EXPECT_EQ(touched.hasPhysicsPrefab(), isTouched) << time;
    EXPECT_FALSE(seen.hasPhysicsPrefab() || touched.hasPrefab());
  }
}

}  // namespace
