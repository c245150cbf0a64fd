#include <gtest/gtest.h>

#include "engine/core/Curve.h"
#include "engine/core/Lifecycle.h"
#include "engine/core/Random.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Tweens.h"

namespace engine {
namespace {

class TweenTest : public testing::Test {
 protected:
  ~TweenTest() override {
    Tweens::KillAll();
    Scene::UnloadAll();
  }
  static void Run(float seconds, float delta = 0.125f) {
    for (float t = 0; t < seconds; t += delta) Tweens::Step(delta, delta);
  }
  Tween To(float end, float seconds) {
    return Tweens::To(
               nullptr, [this] { return value; }, [this](float v) { value = v; }, end, seconds)
        .Eased(Ease::Linear);
  }
  std::function<void()> Note(const char* text) {
    return [this, text] { trace += text; };
  }
  float value = 0;
  std::string trace;
};

TEST_F(TweenTest, ReadsItsStartWhenItFirstRuns) {
  Tween tween = To(10, 1).Delayed(0.5f).OnStart(Note("s")).OnUpdate(Note("u")).OnComplete(Note("c"));
  value = 8;
  Run(0.25f);
  EXPECT_EQ(trace, "");
  value = 2;
  Run(0.25f);
  EXPECT_EQ(trace, "su");
  value = 100;
  Run(0.5f);
  EXPECT_EQ(value, 6);
  Run(0.5f);
  EXPECT_EQ(value, 10);
  EXPECT_EQ(trace, "suuuuuuuuuc");
  EXPECT_FALSE(tween.IsActive());
  tween.Complete(), tween.Kill(true), tween.Rewind(), tween.Pause(), tween.Play();  // all harmless
  EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(TweenTest, HasAllWaysToGiveItsValues) {
  struct Case {
    const char* name;
    Tween (*make)(Tween);
    float half, end;
  };
  const Case cases[] = {
      {"to", [](Tween t) { return t; }, 7, 10},
      {"relative", [](Tween t) { return t.Relative(); }, 9, 14},
      {"from", [](Tween t) { return t.FromValue(); }, 7, 4},
      {"twice", [](Tween t) { return t.Looped(2); }, 7, 10},
      {"back and forth", [](Tween t) { return t.Looped(2, Loop::Yoyo); }, 7, 4},
      {"adding", [](Tween t) { return t.Looped(2, Loop::Add); }, 7, 16},
      {"by speed", [](Tween t) { return t.WithSpeed(); }, 4.5f, 10},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    value = 4;
    each.make(To(10, 1));
    Run(0.5f);
    EXPECT_EQ(value, each.half);
    Run(8);
    EXPECT_EQ(value, each.end);
  }
  int whole = 0;
  Tweens::To(nullptr, [&] { return whole; }, [&](int v) { whole = v; }, 7, 1).Eased(Ease::Linear);
  Run(0.25f);
  EXPECT_EQ(whole, 2);
}

TEST_F(TweenTest, ASequencePlacesEverythingOnOneTimeline) {
  float other = 0;
  Sequence inner;
  inner.AppendCallback(Note("i")).AppendInterval(0.25f).AppendCallback(Note("j"));
  Sequence sequence;
  sequence.Append(To(4, 0.5f))
      .Join(Tweens::To(
                nullptr, [&] { return other; }, [&](float v) { other = v; }, 1, 0.25f)
                .Delayed(0.25f))
      .AppendCallback(Note("a"))
      .Append(To(0, 0.5f))
      .Append(inner)
      .InsertCallback(0.25f, Note("b"))
      .PrependInterval(0.5f);
  EXPECT_EQ(sequence.Duration(), 1.75f);
  sequence.OnComplete(Note("c"));
  Run(0.75f);
  EXPECT_EQ(value, 2);
  EXPECT_EQ(other, 0);
  EXPECT_EQ(trace, "b");
  Run(0.25f);
  EXPECT_EQ(value, 4);
  EXPECT_EQ(other, 1);
  EXPECT_EQ(trace, "ba");
  Run(0.75f);
  EXPECT_EQ(value, 0);
  EXPECT_EQ(trace, "baijc");
}

TEST_F(TweenTest, ASequenceCanBeRepeatedRewoundAndSpedUp) {
  Sequence sequence;
  sequence.Append(To(4, 0.5f)).AppendCallback(Note("a")).Append(To(8, 0.5f));
  sequence.Looped(2).Kept().OnLoop(Note("l"));
  Run(1.25f);
  EXPECT_EQ(value, 2);
  EXPECT_EQ(trace, "al");
  sequence.TimeScaled(2);
  Run(0.5f);
  EXPECT_EQ(value, 8);
  EXPECT_EQ(trace, "alal");
  EXPECT_TRUE(sequence.IsComplete());
  sequence.Rewind();
  EXPECT_EQ(value, 0);
  Run(1);
  EXPECT_EQ(value, 0);
  sequence.Play();
  Run(0.25f);
  EXPECT_EQ(value, 4);

  trace.clear();
  Sequence back;
  back.Append(To(1, 0.5f)).AppendCallback(Note("x"));
  back.Looped(-1, Loop::Yoyo);
  value = 0;
  sequence.Kill();
  Run(1);
  EXPECT_EQ(value, 0);
  Run(0.5f);
  EXPECT_EQ(value, 1);
  EXPECT_EQ(trace, "xx");
}

TEST_F(TweenTest, CompletingRunsTheCallbacksOnceEvenNested) {
  Tween next;
  To(5, 1).WithId(this).OnComplete([&] {
    trace += "1";
    next = To(9, 1).OnComplete([&] {
      trace += "2";
      next.Complete();
      Tweens::KillAll();
    });
    next.Complete();
  });
  Tweens::Delay(3, Note("never"));
  Tweens::Kill(this, true);
  EXPECT_EQ(value, 9);
  EXPECT_EQ(trace, "12");
  EXPECT_EQ(Tweens::Count(), 0);
  To(0, 1).Looped(-1).OnComplete(Note("endless")).Complete();
  EXPECT_EQ(Tweens::Count(), 0);
  EXPECT_EQ(trace, "12");
}

TEST_F(TweenTest, EndsSilentlyWithItsTarget) {
  SceneObject* object = SceneObject::Make("target");
  Tween move = Tweens::Move(object, {1, 0, 0}, 1).OnComplete(Note("c"));
  object->SetActive(false);
  Run(0.5f);
  EXPECT_GT(object->Position().x, 0.5f);
  object->Destroy();
  EXPECT_FALSE(move.IsActive());
  Lifecycle::Destroy();
  Run(1);
  EXPECT_EQ(trace, "");
  EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(TweenTest, AnEndlessOneGoesOnAfterItsSequence) {
  Sequence sequence;
  sequence.Append(To(1, 0.25f).Looped(-1, Loop::Add));
  sequence.OnComplete(Note("c"));
  Run(1);
  EXPECT_EQ(value, 4);
  EXPECT_EQ(trace, "c");
  sequence.Kill();
  Run(1);
  EXPECT_EQ(value, 4);
}

TEST_F(TweenTest, ShakesAndPunchesComeToRest) {
  SceneObject* object = SceneObject::Make("target");
  object->SetLocalPosition({1, 2, 3});
  const auto state = Random::State();
  Tweens::ShakePosition(object, 1, {});
  Tweens::PunchScale(object, Vec3(0.2f), 1);
  Run(0.5f, 0.0625f);
  EXPECT_NE(object->LocalPosition(), Vec3(1, 2, 3));
  EXPECT_NE(object->LocalScale(), Vec3(1));
  Run(0.5f);
  EXPECT_EQ(object->LocalPosition(), Vec3(1, 2, 3));
  EXPECT_EQ(object->LocalScale(), Vec3(1));
  EXPECT_EQ(Random::State(), state);
}

TEST(Easing, StartsAndEndsWhereItShould) {
  for (const auto& [name, number] : EnumInfoOf(Ease()).Values()) {
    const Ease ease = static_cast<Ease>(number);
    EXPECT_NEAR(ApplyEase(ease, 0), 0, 1e-3) << name;
    EXPECT_EQ(ApplyEase(ease, 1), 1) << name;
    if (name.starts_with("InOut")) EXPECT_NEAR(ApplyEase(ease, 0.5f), 0.5f, 1e-3) << name;
  }
  EXPECT_EQ(ApplyEase(Ease::OutQuad, 0.5f), 0.75f);
  EXPECT_GT(ApplyEase(Ease::OutBack, 0.7f, 3), ApplyEase(Ease::OutBack, 0.7f));
  Curve curve;
  curve.keys = {{0, 1, 0, 0}, {2, 3, 0, 0}};
  EXPECT_EQ(curve.At(-1), 1);
  EXPECT_EQ(curve.At(1), 2);
  EXPECT_EQ(curve.At(5), 3);
}

}  // namespace
}  // namespace engine
