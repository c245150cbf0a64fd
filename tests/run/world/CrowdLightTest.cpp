#include <cmath>

#include "engine/core/SceneObject.h"
#include "engine/world/Picture.h"
#include "run/RunGame.h"
#include "run/world/CrowdLight.h"

namespace {

class CrowdLightTest : public RunGame {
 protected:
  static float Dark() { return engine::SceneObject::Find("crowdLight")->Get<engine::Picture>()->color.a; }
};

TEST_F(CrowdLightTest, ADenseCrowdIsDimmedUntilItIsThin) {
  Play();
  Disarm();
  std::vector<ecs::EntityRef<GameEntity>> crowd;
  const auto comeTo = [&](size_t count) {
    while (crowd.size() < count) {
      const auto number = static_cast<float>(crowd.size());
      crowd.emplace_back(&AddCreature({std::fmod(number, 10.0f) - 5, number / 10 - 6, 0}));
    }
    for (; crowd.size() > count; crowd.pop_back()) crowd.back()->gettingDestroyed(true);
    StepSeconds(1.2);
    return Dark();
  };
  EXPECT_EQ(comeTo(280), 0);
  EXPECT_NEAR(comeTo(320), 0.46f, 0.01f);
  EXPECT_NEAR(comeTo(450), 0.535f, 0.01f) << "the denser the darker";
  EXPECT_GT(comeTo(250), 0.4f);  // the light doesn't flicker
  EXPECT_EQ(comeTo(200), 0);
}

}  // namespace
