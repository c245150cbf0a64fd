/*
 * Checks tweens that are described in a template: when they take their start value, how they call
 * a bound method, and how a TweenPlayer runs them. Each test copies one object from JSON, steps
 * the game and compares a value with what a linear tween must have reached by then.
 */
#include "TestGame.h"
#include "engine/content/Template.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Group.h"
#include "engine/world/PreparedTween.h"

using namespace engine;

namespace {

// Counts how often a tween calls it. ACTIONS makes Ring known by name, which is how "call": "Ring"
// in the JSON finds it.
struct Bell : Component {
  int rings = 0;
  void Ring() { rings++; }
  ACTIONS(Bell, Ring)
};
COMPONENT(Bell);

}  // namespace

class PreparedTweenTest : public TestGame {
 protected:
  SceneObject* Copy(const std::string& text) {
    WriteAsset("thing.json", text);
    return Assets::Load<Template>("thing")->Copy();
  }
};

TEST_F(PreparedTweenTest, TakesItsStartWhenItRunsAndCallsWhatIsBound) {
  SceneObject* thing = Copy(R"({ "Rect": {}, "Group": {}, "Bell": {}, "children": [
      { "name": "appear", "PreparedTween": { "target": "thing", "change": "Fade", "alpha": 1, "duration": 1, "ease": "Linear",
                                             "callAt": 0.5, "call": "Ring" } } ], "name": "thing" })");
  auto* group = thing->Get<Group>();
  auto* appear = thing->GetInChildren<PreparedTween>();
  StepSeconds(0.2);
  EXPECT_EQ(group->alpha, 1) << "it waits to be played";
  group->alpha = 0;
  appear->Play();
  // The alpha was set to 0 before Play, so 0.4 s of a linear second gives 0.4. The call is due at
  // 0.5 and comes in the next steps.
  StepSeconds(0.4);
  EXPECT_NEAR(group->alpha, 0.4f, 0.03f);
  EXPECT_EQ(thing->Get<Bell>()->rings, 0);
  StepSeconds(0.2);
  EXPECT_EQ(thing->Get<Bell>()->rings, 1);
  StepSeconds(0.5);
  EXPECT_EQ(group->alpha, 1);

  group->alpha = 0.5f;
  const Sequence both = Sequence().AppendInterval(1).Append(appear->Regenerate());
  EXPECT_FLOAT_EQ(both.Duration(), 2);
  // One second passes in the interval and half a second in the fade, which starts from the alpha
  // of that moment: halfway from 0.5 to 1 is 0.75.
  StepSeconds(1.5);
  EXPECT_NEAR(group->alpha, 0.75f, 0.03f) << "a part of a sequence runs although it was made paused";
}

TEST_F(PreparedTweenTest, APlayerRunsItsObjectsTweensWhileEnabled) {
  SceneObject* thing = Copy(R"({ "TweenPlayer": {},
      "PreparedTween": { "id": "float", "to": [0, 10, 0], "duration": 1, "ease": "Linear", "loops": -1, "goesBack": true } })");
  auto* player = thing->Get<TweenPlayer>();
  const auto height = [thing] { return thing->LocalPosition().y; };
  StepSeconds(0.5);
  EXPECT_NEAR(height(), 5, 0.5f);
  player->SetEnabled(false);
  StepSeconds(0.4);
  EXPECT_NEAR(height(), 5, 0.5f);
  player->SetEnabled(true);
  // Time stood still while the player was off, so 0.5 + 0.9 = 1.4 s have run: up to 10 and 4 back
  // down.
  StepSeconds(0.9);
  EXPECT_NEAR(height(), 6, 0.5f) << "on its way back";
  player->restarts = true;
  player->SetEnabled(false);
  // With restarts set, enabling puts the object back at its start at once, without a step.
  player->SetEnabled(true);
  EXPECT_EQ(height(), 0);

  auto* tween = thing->Get<PreparedTween>();
  EXPECT_TRUE(tween->PlayById("float").IsPlaying());
  // An unknown id gives a tween that is not active, so the result can still be asked.
  EXPECT_FALSE(tween->PlayById("sink").IsActive());
  thing->Destroy();
  Step();
  EXPECT_EQ(Tweens::Count(), 0);
}
