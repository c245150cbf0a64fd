#include "engine/world/Camera.h"
#include "engine/world/Screen.h"
#include "run/RunGame.h"
#include "run/spells/Targets.h"

namespace {

// Who is close may still be beside the screen, which is narrower than high.
TEST_F(RunGame, OnlyWhoIsSeenIsInSight) {
  Play();
  Disarm();
  const engine::Vec3 middle = hero().position().value;
  const auto onScreen = [&](float x) {
    return engine::Camera::Main()->WorldToScreen(middle + engine::Vec3(x, 0, 0)).x;
  };
  const float half = engine::Screen::Size().x / 2 / (onScreen(1) - onScreen(0));
  for (const float part : {0.9f, -0.9f, 1.1f, -1.1f}) {
    GameEntity& creature = AddCreature(middle + engine::Vec3(part * half, 0, 0));
    creature.ReplaceSpeed(0);
    Step(2);
    EXPECT_TRUE(creature.isCloseToPlayer());
    EXPECT_EQ(Targets::IsAnyInSight(), std::abs(part) < 1) << part;
    creature.gettingDestroyed(true);
    Step(2);
  }
}

}  // namespace
