#include "engine/core/Log.h"
#include "run/RunGame.h"

namespace {

class ViewSystemsTest : public RunGame {};

// Creatures without a drawing of their own can still be played.
TEST_F(ViewSystemsTest, WhatHasNoLookOfItsOwnKeepsTheFormerOne) {
  const engine::Log::Capture log;
  Play();
  const std::pair<const char*, bool> cases[] = {
      {"Newstorm_Tornado_", true}, {"EvolvedFireball", true}, {"Nothing", false}, {"Newstorm_Nothing_", false}};
  for (const auto& [name, isSeen] : cases) {
    GameEntity& thing = *game.CreateEntity();
    thing.AddPosition({1, 0, 0});
    thing.AddPrefab(name);
    Step(3);
    EXPECT_EQ(thing.hasView(), isSeen) << name;
  }
}

}  // namespace
