/*
 * Steps tweens and sequences by hand and checks the values they set and the order of their calls.
 * A fixture offers one float to animate and one string to which calls add letters, so a run can be
 * compared with a short text such as "baijc". Steps default to 0.125 seconds, a power of two, so
 * that times add up exactly and values can be compared for equality. The running tweens are global
 * state, which has to be cleared after each test.
 */
#include <gtest/gtest.h>

#include "engine/core/Curve.h"
#include "engine/core/Lifecycle.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Tweens.h"

namespace engine {
namespace {

class TweenTest : public testing::Test {
 protected:
  // Runs before value and trace are destroyed, while tweens may still hold lambdas that point at
  // them. Without it they would be stepped by the next test.
  ~TweenTest() override {
    Tweens::KillAll();
    Scene::UnloadAll();
  }
  // Steps until the summed time reaches seconds: Run(0.25f) makes two steps of 0.125, and so does
  // Run(0.2f), which therefore passes 0.25 seconds.
  static void Run(float seconds, float delta = 0.125f) {
    for (float t = 0; t < seconds; t += delta) Tweens::Step(delta, delta);
  }
  // Linear easing lets a test work out values by hand: from 0 to 10 in one second, 0.25 seconds
  // give 2.5.
  Tween To(float end, float seconds) {
    return Tweens::To(
               nullptr, [this] { return value; }, [this](float v) { value = v; }, end, seconds)
        .Eased(Ease::Linear);
  }
  // The empty first part ties the call to no owner. Only the pointer to the text is kept, so
  // callers pass literals.
  TweenCall Note(const char* text) {
    return {{}, [this, text] { trace += text; }};
  }
  float value = 0;
  std::string trace;
};

TEST_F(TweenTest, ReadsItsStartWhenItFirstRuns) {
  Tween tween = To(10, 1).Delayed(0.5f).OnStart(Note("s")).OnUpdate(Note("u")).OnComplete(Note("c"));
  // Changes during the delay must count, so the start is read at 0.5 seconds, when it is 2. The
  // 100 set later is simply overwritten: halfway from 2 to 10 is 6.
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
  // Nine updates: one when the delay ends, without progress, then one for each of the eight steps
  // in the second that follows.
  EXPECT_EQ(trace, "suuuuuuuuuc");
  EXPECT_FALSE(tween.IsActive());
  tween.Complete(), tween.Kill(true), tween.Rewind(), tween.Pause(), tween.Play();  // harmless after its end
  EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(TweenTest, HasAllWaysToGiveItsValues) {
  struct Case {
    const char* name;
    Tween (*make)(Tween);
    float half, end;
  };
  // Each case starts at 4. Relative adds the 10 to it, giving 9 halfway and 14 at the end; Add
  // starts its second round at 10 and ends at 16. By speed, the 1 means one unit per second: 4.5
  // after half a second, and six seconds in all, which Run(8) covers.
  const Case cases[] = {
      {"to", [](Tween t) { return t; }, 7, 10},
      {"relative", [](Tween t) { return t.Relative(); }, 9, 14},
      {"from", [](Tween t) { return t.FromValue(); }, 7, 4},
      {"twice", [](Tween t) { return t.Looped(2); }, 7, 10},
      {"no times, as data may say", [](Tween t) { return t.Looped(0); }, 7, 10},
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
  // 7 * 0.25 is 1.75, which becomes 2: whole numbers are rounded, not cut off.
  int whole = 0;
  Tweens::To(nullptr, [&] { return whole; }, [&](int v) { whole = v; }, 7, 1).Eased(Ease::Linear);
  Run(0.25f);
  EXPECT_EQ(whole, 2);
}

TEST_F(TweenTest, ASequencePlacesEverythingOnOneTimeline) {
  float other = 0;
  const Sequence inner = Sequence::New({});
  inner.AppendCallback(Note("i")).AppendInterval(0.25f).AppendCallback(Note("j"));
  const Sequence sequence = Sequence::New({});
  // Before the shift, the first tween ends at 0.5, the joined one waits until 0.25 and ends with
  // it, the way back to 0 ends at 1 and inner at 1.25. InsertCallback puts b at 0.25 without
  // making anything longer. PrependInterval then moves it all by 0.5, b included, which makes
  // 1.75.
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
  const Sequence sequence = Sequence::New({});
  sequence.Append(To(4, 0.5f)).AppendCallback(Note("a")).Append(To(8, 0.5f));
  // A round lasts one second, so 1.25 seconds end a quarter into the second. The first child
  // starts again from the 0 it read in the first round, not from the 8 it finds, and is at 2.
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
  const Sequence back = Sequence::New({});
  back.Append(To(1, 0.5f)).AppendCallback(Note("x"));
  // A round takes 0.5 seconds, so value is back at 0 after one second and at 1 after 1.5. The call
  // stands at the turning point, reached at 0.5 and 1.5, and comes once each time although two
  // rounds meet there.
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
  // Kill finds this tween by its id and completes it. Its call completes a second tween, whose
  // call completes itself again and then clears everything. Each must end only once, and the
  // waiting delay must go without its note.
  To(5, 1).WithId(this).OnComplete({}, [&] {
    trace += "1";
    next = To(9, 1).OnComplete({}, [&] {
      trace += "2";
      next.Complete();
      Tweens::KillAll();
    });
    next.Complete();
  });
  Tweens::Delay({}, 3, Note("never"));
  Tweens::Kill(this, true);
  EXPECT_EQ(value, 9);
  EXPECT_EQ(trace, "12");
  EXPECT_EQ(Tweens::Count(), 0);
  // An endless tween has no end to reach: Complete removes it without making its completion call.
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
  // The tween counts as over as soon as its target is marked, before Lifecycle::Destroy carries
  // the destruction out.
  object->Destroy();
  EXPECT_FALSE(move.IsActive());
  Lifecycle::Destroy();
  Run(1);
  EXPECT_EQ(trace, "");
  EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(TweenTest, AnEndlessOneGoesOnAfterItsSequence) {
  for (const float speed : {1.0f, 2.0f}) {
    value = 0, trace.clear();
    const Sequence sequence = Sequence::New({});
    // The sequence completes although this child never ends, and the child goes on adding 1 per
    // round: 4 rounds in a second at speed 1, 8 at speed 2. Killing the finished sequence still
    // stops it.
    sequence.Append(To(1, 0.25f).Looped(-1, Loop::Add).TimeScaled(speed));
    sequence.OnComplete(Note("c"));
    Run(1);
    EXPECT_EQ(value, 4 * speed);
    EXPECT_EQ(trace, "c");
    sequence.Kill();
    Run(1);
    EXPECT_EQ(value, 4 * speed);
  }
}

TEST_F(TweenTest, AKeptOneCanBePlayedAgain) {
  for (const bool isCompleted : {false, true}) {
    value = 0, trace.clear();
    // Kept leaves the tween in place after its end, so it has to be killed below. Restart goes
    // from the original start 0, hence 5 at half time, whether the first pass was played or
    // completed at once.
    const Tween tween = To(10, 0.5f).Kept().OnComplete(Note("c"));
    isCompleted ? tween.Complete() : Run(1);
    EXPECT_TRUE(tween.IsComplete());
    EXPECT_FALSE(tween.IsPlaying());
    tween.Restart();
    EXPECT_TRUE(tween.IsPlaying());
    Run(0.25f);
    EXPECT_EQ(value, 5);
    Run(0.25f);
    EXPECT_EQ(trace, "cc");
    tween.Kill();
  }
}

TEST_F(TweenTest, AKeptOneThatIsEndedByItsOwnCallGoes) {
  const Tween tween = To(10, 0.5f).Kept();
  tween.OnComplete({{}, [tween] { tween.Kill(true); }}).Complete();
  EXPECT_FALSE(tween.IsActive());
  EXPECT_EQ(value, 10);
}

TEST_F(TweenTest, EachRoundOfASequenceIsLikeTheFirst) {
  const Sequence swing = Sequence::New({});
  swing.AppendCallback(Note("s")).Append(To(4, 0.5f)).AppendCallback(Note("e"));
  swing.Looped(4, Loop::Yoyo);
  Run(2);
  EXPECT_EQ(trace, "sese");

  value = 0;
  const Sequence growing = Sequence::New({});
  growing.Append(To(4, 1)).Looped(3);
  Run(1.25f);
  EXPECT_EQ(value, 1);
  // The second round is 0.25 old here. Dividing the total of 1.25 seconds by the new length 1.5
  // would fall back into the first round; instead this round goes on to 2, and 1.25 seconds later
  // the third is 0.25 old, at 1.
  growing.AppendInterval(0.5f);  // goes on in the present round
  Run(0.25f);
  EXPECT_EQ(value, 2);
  Run(1.25f);
  EXPECT_EQ(value, 1);
}

TEST_F(TweenTest, ShakesAndPunchesComeToRest) {
  SceneObject* object = SceneObject::Make("target");
  object->SetLocalPosition({1, 2, 3});
  // A shake must not draw from the shared random state, or a mere effect would change the numbers
  // drawn after it.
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

// Rounded durations must not keep a tween from its end when its sequence ends.
TEST_F(TweenTest, AChildMovesWithinItsParentOrInTheWorld) {
  SceneObject *parent = SceneObject::Make("parent"), *child = SceneObject::Make("child", parent);
  parent->SetLocalPosition({10, 0, 0});
  Tweens::MoveLocal(child, {1, 2, 3}, 0.25f);
  Run(0.5f);
  EXPECT_EQ(child->LocalPosition(), Vec3(1, 2, 3));
  // Move aims in world space: with the parent at x 10, world x 1 is local x -9, as the last check
  // shows. The punch returns to where it began, and axis 1 changes y alone.
  Tweens::Move(child, {1, 2, 3}, 0.25f);
  Run(0.5f);
  EXPECT_EQ(child->Position(), Vec3(1, 2, 3));
  Tweens::PunchPosition(child, {1, 0, 0}, 0.25f);
  Run(0.5f);
  EXPECT_EQ(child->Position(), Vec3(1, 2, 3));
  Tweens::MoveLocalAxis(child, 1, 5, 0.25f);
  Run(0.5f);
  EXPECT_EQ(child->LocalPosition(), Vec3(-9, 5, 3));
}

TEST_F(TweenTest, WhateverTheLengthsEverythingInASequenceEnds) {
  struct Case {
    const char* name;
    void (*build)(const Sequence& sequence, const Tween& last, float a, float b, float c);
  };
  const Case cases[] = {
      {"three parts", [](const Sequence& s, const Tween& last, float a, float b,
                         float) { s.AppendInterval(a).AppendInterval(b).Append(last); }},
      {"nested", [](const Sequence& s, const Tween& last, float a, float b,
                    float) { s.AppendInterval(a).Append(Sequence::New({}).AppendInterval(b).Append(last)); }},
      {"joined with a delay",
       [](const Sequence& s, const Tween& last, float a, float b, float c) {
         s.AppendInterval(a).Append(Tweens::Delay({}, c, [] {})).Join(last.Delayed(b));
       }},
      {"put off", [](const Sequence& s, const Tween& last, float a, float b,
                     float) { s.AppendInterval(a).Append(last).PrependInterval(b); }},
  };
  for (const Case& each : cases) {
    int lost = 0;
    for (int i = 0; i < 8000; i++) {
      // i runs through all 20 * 20 * 20 combinations of lengths from 0.05 to 1. Such lengths are
      // rounded as floats, so sums can miss the sequence's end by a little; the last tween must
      // still reach 10 and make its call exactly once. The longest total is 3 seconds, less than
      // the 3.5 that are run.
      const float a = 0.05f * static_cast<float>(i % 20 + 1), b = 0.05f * static_cast<float>(i / 20 % 20 + 1),
                  c = 0.05f * static_cast<float>(i / 400 + 1);
      trace.clear();
      value = 0;
      const Sequence sequence = Sequence::New({});
      each.build(sequence, To(10, c).OnComplete(Note("c")), a, b, c);
      if (i % 2 == 0) {
        sequence.Complete();
      } else {
        Run(3.5f, 0.0625f);
      }
      if (value != 10 || trace != "c") lost++;
    }
    EXPECT_EQ(lost, 0) << each.name;
  }
}

TEST_F(TweenTest, KilledOrCompletedInASequenceItKeepsItsPlace) {
  for (const bool complete : {false, true}) {
    value = 0;
    trace.clear();
    float other = 0;
    const Tween child = To(10, 1).OnComplete(Note("c"));
    const Sequence sequence = Sequence::New({});
    sequence.Append(child).AppendCallback(Note("a"));
    Run(0.25f);
    // The child's second stays reserved after it has gone. The next call would come at 1, but the
    // sequence is killed at 0.875, so trace never gets an a.
    child.Kill(complete);
    EXPECT_FALSE(child.IsActive());
    Run(0.125f);
    // Started after the child is gone and held by no sequence: killing the sequence must not reach
    // it through the child's old place.
    Tweens::To({}, [&] { return other; }, [&](float v) { other = v; }, 8, 1).Eased(Ease::Linear);
    Run(0.5f);
    EXPECT_EQ(other, 4);
    sequence.Kill();
    Run(0.5f);
    EXPECT_EQ(other, 8);
    EXPECT_EQ(value, complete ? 10 : 2.5f);
    EXPECT_EQ(trace, complete ? "c" : "");
  }
  const Tween child = To(20, 1).OnComplete(Note("x"));
  const Sequence sequence = Sequence::New({});
  sequence.Append(child).AppendCallback(Note("y"));
  // Completed before the sequence has taken a step, the child sets 20 now and is not played again,
  // so the 0 put in afterwards stays. The first c in trace is left from the loop.
  child.Complete();
  EXPECT_EQ(value, 20);
  value = 0;
  Run(2);
  EXPECT_EQ(value, 0);
  EXPECT_EQ(trace, "cxy");
  EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(TweenTest, CanBeCompletedFromWithin) {
  Tween tween;
  const std::function<void(Tween)> ways[] = {[](Tween t) { t.Complete(); }, [](Tween t) { t.Kill(true); },
                                             [this](Tween) { Tweens::Kill(this, true); }};
  for (const auto& end : ways) {
    value = 0, trace.clear();
    tween = To(10, 1).WithId(this).OnComplete(Note("c"));
    const auto endHalfWay = [&] {
      if (value >= 5) end(tween);
    };
    tween.OnUpdate({{}, endHalfWay});
    Run(2);
    EXPECT_EQ(value, 10);
    EXPECT_EQ(trace, "c");
    EXPECT_EQ(Tweens::Count(), 0);

    value = 0, trace.clear();
    tween = Tweens::To(
                {}, [this] { return value; },
                [&](float v) {
                  value = v;
                  // The final 10 arrives through this same setter and asks for the end once more,
                  // yet c must be noted once. A start value of 0 ends nothing.
                  if (v > 0) end(tween);
                },
                10, 1)
                .Kept()
                .WithId(this)
                .OnComplete(Note("c"));
    Run(2);
    EXPECT_EQ(value, 10);
    EXPECT_EQ(trace, "c");
    tween.Kill();
    EXPECT_EQ(Tweens::Count(), 0);
  }
}

TEST_F(TweenTest, ACallThatACallAddsIsForTheNextTime) {
  const Tween tween = To(1, 0.25f).Looped(3);
  // The call added in the first round waits for the next one, so the three rounds give a, ab and
  // ab.
  tween.OnLoop({{}, [this, tween] {
                  if (trace.empty()) tween.OnLoop(Note("b"));
                  trace += "a";
                }});
  Run(1);
  EXPECT_EQ(trace, "aabab");
}

TEST_F(TweenTest, WhatThrowsIsKilledAndTheRestGoesOn) {
  const Log::Capture log;
  SceneObject* object = SceneObject::Make("gone");
  const Ref<SceneObject> ref = object;
  // No target is given, so the tween isn't ended along with the object. Its functions reach
  // through the dead reference instead and throw in the middle of a step.
  const auto move = [ref] {
    return Tweens::To(
        {}, [ref] { return ref->LocalPosition(); }, [ref](Vec3 p) { ref->SetLocalPosition(p); }, Vec3(1), 1);
  };
  const Tween running = move();
  Run(0.125f);
  object->Destroy();
  Lifecycle::Destroy();
  const Sequence sequence = Sequence::New({});
  sequence.Append(move()).AppendCallback(Note("a"));
  To(10, 1);
  Run(1);
  EXPECT_EQ(value, 10);
  EXPECT_EQ(trace, "a");
  EXPECT_FALSE(running.IsActive());
  // One line for each broken tween: it is killed at its first throw instead of logging at every
  // step. The sequence still makes the call that follows its broken child.
  EXPECT_EQ(log.lines.size(), 2u);
  EXPECT_TRUE(log.Contains("tween (TweenTest.cpp:"));
  move().Complete();
  Tweens::Delay({}, 0, [] { throw Error("oh"); }).Complete();
  EXPECT_TRUE(log.Contains("tween callback (TweenTest.cpp:"));
  EXPECT_TRUE(log.Contains(": oh"));
  EXPECT_EQ(Tweens::Count(), 0);
}

struct Popup : Component {
  void Close() { closed++; }
  int closed = 0;
};
COMPONENT(Popup);

TEST_F(TweenTest, ASequenceEndsWithItsOwnerAndItsCallsWithTheirs) {
  struct Quest : std::enable_shared_from_this<Quest> {
    void Finish() { *finished += 1; }
    int* finished;
  };
  int finished = 0;
  auto quest = std::make_shared<Quest>();
  quest->finished = &finished;
  auto* popup = SceneObject::Make("popup")->Add<Popup>();
  auto* other = SceneObject::Make("other")->Add<Popup>();

  // This one belongs to popup although free holds it, so it ends with popup while free goes on.
  const Sequence own = Sequence::New(popup);
  own.Append(Tweens::Delay({}, 0.5f, Note("own"))).OnComplete(Note("own"));
  const Sequence free = Sequence::New({});
  free.AppendInterval(0.5f)
      .AppendCallback(popup, &Popup::Close)
      .AppendCallback(popup, [popup] { popup->Close(); })
      .Append(Tweens::Delay(popup, 0.125f, &Popup::Close))
      .AppendCallback(quest.get(), &Quest::Finish)
      .Append(own)
      .AppendCallback(other, &Popup::Close);
  Tweens::Delay(popup, 0.5f, &Popup::Close);
  To(1, 0.5f).OnComplete(popup, &Popup::Close).OnComplete(other, &Popup::Close).OnComplete(Note("f"));
  Run(0.25f);
  // Both owners go at 0.25, before any call is due. Their calls are dropped, but what surrounds
  // them goes on: other is closed once by the last call of free and once when the tween to 1
  // completes.
  quest = nullptr;
  popup->Object().Destroy();
  Lifecycle::Destroy();
  Run(2);
  EXPECT_EQ(trace, "f");
  EXPECT_EQ(other->closed, 2);
  EXPECT_EQ(finished, 0);
  EXPECT_EQ(Tweens::Count(), 0);

  // A callback destroys the owner: the next one isn't called.
  Sequence::New(other).AppendCallback(&other->Object(), &SceneObject::Destroy).AppendCallback(other, &Popup::Close);
  To(2, 0.25f).OnUpdate([] {});
  Tweens::MoveLocal(&other->Object(), Vec3(1), 0.25f).OnComplete(Note("never"));
  Run(1);
  EXPECT_EQ(other->closed, 2);
  EXPECT_EQ(trace, "f");
}

TEST_F(TweenTest, OnlyWhatSurvivesTheSceneMovesOn) {
  SceneObject *kept = SceneObject::Make("kept"), *other = SceneObject::Make("other");
  Scene::KeepAlways(kept);
  Tweens::MoveLocal(kept, Vec3(1), 0.25f).OnComplete(Note("object "));
  Tweens::Delay(kept->Add<Popup>(), 0.5f, Note("component "));
  Tweens::MoveLocal(other, Vec3(1), 0.25f).OnComplete(Note("other "));
  Tweens::Delay(other->Add<Popup>(), 0.5f, Note("its component "));
  Tweens::Delay({}, 0.5f, Note("nobody's "));
  // Ends the tweens of other and its component, and the one without a target. Keeping an object
  // also covers a component that is added to it afterwards.
  Tweens::KillAllOfScene();
  Run(1);
  EXPECT_EQ(trace, "object component ");
}

// As a first base with a virtual function and a field it takes up room, so the Component within
// Mixed has another address than the whole.
struct Second {
  virtual ~Second() = default;
  int padding = 0;
};
struct Mixed : Second, Component {};
COMPONENT(Mixed);

TEST_F(TweenTest, AreFoundByTargetAndId) {
  SceneObject* object = SceneObject::Make("target");
  auto* mixed = object->Add<Mixed>();
  struct Case {
    const char* name;
    std::function<void(Tween)> mark;
    std::function<void(bool)> kill;
  };
  const std::string zoom = "zoom";
  // Marking and killing may use different forms of one id: a literal and an equal string, a Ref
  // and a plain pointer, or pointers to two bases of one component.
  const Case cases[] = {
      {"text", [](Tween t) { t.WithId("zoom"); }, [&](bool complete) { Tweens::Kill(zoom, complete); }},
      {"string", [&](Tween t) { t.WithId(zoom); }, [](bool complete) { Tweens::Kill("zoom", complete); }},
      {"numbered", [](Tween t) { t.WithId("zoom", 3); }, [](bool complete) { Tweens::Kill("zoom", 3, complete); }},
      {"object", [&](Tween t) { t.WithId(object); }, [&](bool complete) { Tweens::Kill(object, complete); }},
      {"any address", [&](Tween t) { t.WithId(&zoom); }, [&](bool complete) { Tweens::Kill(&zoom, complete); }},
      {"component that isn't its first base", [&](Tween t) { t.WithId(Ref<Component>(mixed)); },
       [&](bool complete) { Tweens::Kill(mixed, complete); }},
      {"interface of a component", [&](Tween t) { t.WithId(mixed); },
       [&](bool complete) { Tweens::Kill(static_cast<Second*>(mixed), complete); }},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    for (const bool complete : {false, true}) {
      value = 0, trace.clear();
      const Tween alone = To(10, 1), inside = To(10, 1).OnComplete(Note("c")),
                  stranger = Tweens::Delay(object, 9, [] {});
      // The number 4 keeps it from being found as "zoom" or as "zoom" with 3. Killing by object
      // does end it, because object is its target.
      stranger.WithId("zoom", 4);
      each.mark(alone), each.mark(inside);
      const Sequence sequence = Sequence::New({});
      sequence.Append(inside).AppendCallback(Note("a"));
      // No step has run yet, so value is still 0 unless the kill completes. The unmarked sequence
      // lives on and makes its call after the one second that its lost part keeps.
      each.kill(complete);
      EXPECT_FALSE(alone.IsActive());
      EXPECT_FALSE(inside.IsActive());
      EXPECT_EQ(stranger.IsActive(), std::string_view(each.name) != "object");
      EXPECT_EQ(value, complete ? 10 : 0);
      Run(1.125f);
      EXPECT_EQ(trace, complete ? "ca" : "a");
      Tweens::KillAll();
    }
  }
  Tweens::Kill(nullptr);
  struct Loose : std::enable_shared_from_this<Loose> {
    // No shared_ptr ever held this object, so shared_from_this would throw, and an exception that
    // leaves a destructor ends the program. Kill has to manage with the bare address.
    ~Loose() { Tweens::Kill(this); }
  };
  {
    const Loose neverHeld;
  }
  Tweens::MoveLocal(object, Vec3(1), 1);
  Tweens::Kill(object);
  Run(1);
  EXPECT_EQ(object->LocalPosition(), Vec3(0));
}

TEST_F(TweenTest, WhatASequenceCantHeedIsRefused) {
  EXPECT_THROW(Sequence().Append(To(1, 1)), Error);
  EXPECT_EQ(Tweens::Count(), 0);  // the refused tween doesn't run by itself
  const Sequence over = Sequence::New({});
  // Empty and not kept, the sequence ends in this step, and its handle can no longer take
  // anything.
  Run(0.125f);
  EXPECT_THROW(over.AppendCallback(Note("x")), Error);
  EXPECT_THROW(over.AppendInterval(1), Error);

  const Sequence outer = Sequence::New({}), inner = Sequence::New({});
  const Tween tween = To(10, 1).TimeScaled(2);
  outer.Append(tween).Append(inner.Append(Tweens::Delay({}, 1, Note("i"))).TimeScaled(0.5f));
  EXPECT_EQ(outer.Duration(), 2.5f);
  // Once placed, a part keeps its timing, since a new delay, speed or length would shift what
  // follows. Nothing can be placed twice, nor a sequence inside its own part. A duration by speed
  // isn't known until the start value is read, and a time scale of 0 would never reach an end.
  const std::function<void()> slips[] = {
      [&] { tween.Delayed(1); },
      [&] { tween.Looped(2); },
      [&] { tween.TimeScaled(1); },
      [&] { tween.WithSpeed(); },
      [&] { tween.Pause(); },
      [&] { inner.AppendInterval(1); },
      [&] { outer.Append(tween); },
      [&] { inner.Append(outer); },
      [&] { Sequence::New({}).Append(To(1, 1).WithSpeed()); },
      [&] { Sequence::New({}).Append(To(1, 1).TimeScaled(0)); },
      [&] { Sequence::New({}).Append(To(1, 1).Unscaled()); },  // an unscaled tween would stand still in a pause
  };
  for (const auto& slip : slips) EXPECT_THROW(slip(), Error) << &slip - slips;

  const Sequence first = Sequence::New({});
  const Tween shared = To(10, 0.5f);
  first.Append(shared);
  EXPECT_THROW(Sequence::New({}).Append(shared), Error);
  Run(1);
  EXPECT_EQ(value, 10) << "it keeps its place in the first one";
}

TEST_F(TweenTest, WhatCantBePrependedDoesNotRunAlone) {
  EXPECT_THROW(Sequence().Prepend(To(10, 1)), Error);
  Run(1);
  EXPECT_EQ(value, 0);
}

TEST_F(TweenTest, WhatTheLastCallAppendsRunsOrIsRefused) {
  Log::Capture log;
  const Sequence steps = Sequence::New({});
  steps.AppendInterval(0.25f).AppendCallback({}, [this, steps] { steps.Append(To(10, 0.5f)); });
  Run(2);
  // The appending call is the last one, made as the sequence is about to end. Running the tween or
  // logging a refusal is accepted; losing it silently is not.
  EXPECT_TRUE(value == 10 || !log.lines.empty());
}

TEST_F(TweenTest, ASequenceGoesOnWithWhatIsAppendedAtItsEnd) {
  struct Case {
    const char* name;
    std::function<void(const Sequence&, const TweenCall&)> listen;
  };
  const Case cases[] = {
      {"its last call", [](const Sequence& s, const TweenCall& append) { s.AppendCallback(append); }},
      {"its last round", [](const Sequence& s, const TweenCall& append) { s.OnLoop(append); }},
      {"its end", [](const Sequence& s, const TweenCall& append) { s.OnComplete(append); }},
  };
  for (const Case& each : cases) {
    for (const bool isCompleted : {false, true}) {
      SCOPED_TRACE(each.name);
      value = 0, trace.clear();
      const Sequence steps = Sequence::New({});
      bool isFirst = true;
      const auto append = [&] {
        // Only the first call appends: the longer sequence reaches its end again, and OnLoop or
        // OnComplete would otherwise add more each time.
        if (std::exchange(isFirst, false)) steps.Append(To(8, 1)).AppendCallback(Note("a"));
      };
      steps.AppendInterval(0.25f);
      each.listen(steps, {{}, append});
      steps.OnComplete(Note("c"));
      if (isCompleted) steps.Complete();
      Run(1);
      EXPECT_GT(value, 4);
      EXPECT_LE(value, 8);
      Run(0.5f);
      EXPECT_EQ(value, 8);
      EXPECT_TRUE(trace == "ac" || trace == "cac") << trace;
      EXPECT_EQ(Tweens::Count(), 0);
    }
  }
  trace.clear();
  const Sequence kept = Sequence::New({});
  kept.AppendInterval(0.25f).Kept();
  Run(1);
  EXPECT_TRUE(kept.IsComplete());
  // Appending wakes a kept sequence that was complete: it plays the new part and completes again.
  // Restart then brings the second a.
  kept.AppendCallback(Note("a"));
  Run(0.25f);
  EXPECT_TRUE(kept.IsComplete());
  kept.Restart();
  Run(0.5f);
  EXPECT_EQ(trace, "aa");
}

TEST_F(TweenTest, AChildSavedFromItsDoomedParentGoesOn) {
  SceneObject *chest = SceneObject::Make("chest"), *gem = SceneObject::Make("gem", chest);
  Tweens::MoveLocal(gem, Vec3(1), 0.5f);
  // Only the parent is marked. The child's tween runs on meanwhile, and leaving the parent before
  // Lifecycle::Destroy saves both.
  chest->Destroy();
  Run(0.125f);
  gem->SetParent(nullptr);
  Lifecycle::Destroy();
  Run(0.5f);
  EXPECT_EQ(gem->LocalPosition(), Vec3(1));
}

struct Ring : std::enable_shared_from_this<Ring> {
  std::vector<float> sizes{0, 0};
};

TEST_F(TweenTest, ARecordLivesUntilItsValueIsSet) {
  auto ring = std::make_shared<Ring>();
  // The first step drops the last shared_ptr outside the tween, in the middle of the setter, which
  // goes on using the plain pointer. The tween must hold the record until the setter returns.
  const auto set = [this, &ring, only = ring.get()](float size) {
    ring = nullptr;
    only->sizes[0] = size;
    value = only->sizes[0];
  };
  Tweens::To(ring.get(), [only = ring.get()] { return only->sizes[0]; }, set, 1, 1);
  Run(0.5f);
  EXPECT_GT(value, 0);
}

TEST_F(TweenTest, HeedsTheTimeScaleOfWhatItHolds) {
  const Sequence outer = Sequence::New({}), inner = Sequence::New({});
  outer.Append(To(10, 1).TimeScaled(2)).Append(inner.Append(Tweens::Delay({}, 1, Note("i"))).TimeScaled(0.5f));
  Run(0.25f);
  EXPECT_EQ(value, 5);
  Run(2.125f);
  EXPECT_EQ(trace, "");
  Run(0.125f);
  EXPECT_EQ(trace, "i");
}

TEST_F(TweenTest, ASpeedIsHeededWhenCompletedAtOnce) {
  // By speed, 5 is units per second, so the way takes 20 seconds. Complete has to work before the
  // start value, and thus the duration, has been read.
  To(100, 5).WithSpeed().OnComplete(Note("c")).Complete();
  EXPECT_EQ(value, 100);
  EXPECT_EQ(trace, "c");
}

TEST_F(TweenTest, ANewShakeCompletesTheOldOne) {
  SceneObject* object = SceneObject::Make("target");
  Tweens::ShakePosition(object, 1, {}).OnComplete(Note("1"));
  Run(0.25f, 0.0625f);
  Tweens::PunchScale(object, Vec3(1), 1).OnComplete(Note("other"));
  // It moves the same value as the shake and so completes it, which notes 1; the punch of the
  // scale does not. Being endless, it goes only when the next shake takes its place.
  Tweens::PunchPosition(object, Vec3(1), 1).Looped(-1);
  Run(0.25f, 0.0625f);
  EXPECT_EQ(trace, "1");
  Tweens::ShakePosition(object, 0.5f, {}).OnComplete(Note("2"));
  Run(0.5f, 0.0625f);
  EXPECT_EQ(trace, "12");
  EXPECT_EQ(object->LocalPosition(), Vec3(0));
  Run(0.25f, 0.0625f);
  EXPECT_EQ(Tweens::Count(), 0);
  EXPECT_EQ(object->LocalScale(), Vec3(1));
}

// A shake that is killed again and again must not move the object away.
TEST_F(TweenTest, AKilledShakeComesToRest) {
  SceneObject* object = SceneObject::Make("target");
  object->SetLocalPosition({1, 2, 3});
  // If a kill left the object where the shake had moved it, the next pass would take that as its
  // rest, and the errors would add up.
  for (int i = 0; i < 5; i++) {
    const Sequence refusal = Sequence::New(object).Append(Tweens::ShakePosition(object, 0.5f, {}));
    refusal.Join(Tweens::PunchScale(object, Vec3(0.2f), 0.25f)).Append(Tweens::Scale(object, 2, 0.5f));
    Run(0.125f, 0.0625f);
    EXPECT_NE(object->LocalPosition(), Vec3(1, 2, 3));
    refusal.Kill();
    EXPECT_EQ(object->LocalPosition(), Vec3(1, 2, 3));
    EXPECT_EQ(object->LocalScale(), Vec3(1));
  }
  // A shake that has already come to rest must not put its old position back when it is killed
  // later.
  const Tween over = Tweens::ShakePosition(object, 0.125f, {}).Kept();
  Run(0.25f);
  object->SetLocalPosition(Vec3(0));
  over.Kill();
  EXPECT_EQ(object->LocalPosition(), Vec3(0));
}

TEST_F(TweenTest, TheNewestOfAValueReplacesTheOlder) {
  SceneObject *object = SceneObject::Make("target"), *other = SceneObject::Make("other");
  const auto grow = [](SceneObject* who, float end, float seconds) {
    return Tweens::Scale(who, end, seconds).Eased(Ease::Linear);
  };
  const auto size = [object] { return object->LocalScale().x; };
  const Tween old = grow(object, 9, 1).OnComplete(Note("old")), stranger = grow(other, 9, 1);
  const Tween move = Tweens::MoveLocalAxis(object, 0, 1, 1), rise = Tweens::MoveLocalAxis(object, 2, 1, 1);
  Run(0.25f);
  grow(object, 1, 0.25f).Delayed(0.25f).OnComplete(Note("later"));
  Run(0.125f);
  EXPECT_EQ(size(), 4);  // the first tween keeps its value until the new one begins
  Run(0.25f);
  EXPECT_FALSE(old.IsActive());
  EXPECT_TRUE(stranger.IsActive() && move.IsActive() && rise.IsActive());
  Run(1);
  EXPECT_EQ(size(), 1);
  EXPECT_EQ(trace, "later");

  // The tween starts from the value that was set just before.
  for (const bool isInSequence : {false, true}) {
    // The older tween is still on its way to 9 and must not write over the 0 set by hand. A
    // quarter of the way from 0 to 4 is 1, within a sequence too.
    grow(object, 9, 1);
    Run(0.25f);
    object->SetLocalScale(Vec3(0));
    const Tween next = grow(object, 4, 0.5f);
    if (isInSequence) Sequence::New({}).Append(next);
    Run(0.125f);
    EXPECT_EQ(size(), 1);
    Run(1);
    EXPECT_EQ(size(), 4);
  }
  grow(object, 8, 1);
  Run(0.25f);
  const Tween waiting = grow(object, 0, 1).Unscaled();
  // A tween that hasn't begun replaces nothing: the older one, from 4 to 8, reaches 6 at half
  // time.
  waiting.Pause();  // before it has begun
  Run(0.25f);
  EXPECT_EQ(size(), 6);
}

TEST_F(TweenTest, WhatBelongsTogetherIsNotReplaced) {
  SceneObject* object = SceneObject::Make("target");
  const Sequence pulse = Sequence::New({});
  pulse.Append(Tweens::Scale(object, 2, 0.5f)).Insert(0.25f, Tweens::Scale(object, 1, 0.5f).OnComplete(Note("p")));
  Tweens::MoveLocal(object, Vec3(8, 0, 0), 1).Relative().OnComplete(Note("1"));
  Run(0.25f);
  // A tween from outside doesn't throw out the parts of a sequence: p still comes at 0.75, and the
  // scale ends at 1. Relative moves also run side by side and end at 0.5 and 1, hence 2p1.
  Tweens::Scale(object, 3, 0.125f);
  Tweens::MoveLocal(object, Vec3(0, 8, 0), 0.25f).Relative().OnComplete(Note("2"));
  Run(1);
  EXPECT_EQ(trace, "2p1");
  EXPECT_EQ(object->LocalScale(), Vec3(1));
}

TEST_F(TweenTest, WholeNumbersStayExact) {
  // A float would lose the final 1 of such a number. A quarter of the way is 2250000000000000.25,
  // rounded to the whole number below.
  int64_t gold = 0;
  Tweens::To(
      {}, [&] { return gold; }, [&](int64_t v) { gold = v; }, int64_t{9'000'000'000'000'001}, 1)
      .Eased(Ease::Linear);
  Run(0.25f);
  EXPECT_EQ(gold, 2'250'000'000'000'000);
  Run(1);
  EXPECT_EQ(gold, 9'000'000'000'000'001);
  // Easing can go beyond 1, and the result then stops at the limit of the type. Going down in an
  // unsigned type must not wrap around at 1 - 5.
  EXPECT_EQ(tween::Between(0, std::numeric_limits<int>::max(), 1.1f), std::numeric_limits<int>::max());
  EXPECT_EQ(tween::Between(5u, 1u, 0.5f), 3u);
}

TEST(Easing, StartsAndEndsWhereItShould) {
  for (const auto& [name, number] : EnumInfoOf(Ease()).Values()) {
    const Ease ease = static_cast<Ease>(number);
    // A small error is allowed at 0 and in the middle, but 1 must be exact, or tweens would miss
    // their end value.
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

// So long a name is stored outside the string object and freed with it, which makes reading it too
// late likely to show.
struct Quest : std::enable_shared_from_this<Quest> {
  std::string name = "a quest whose name is too long to stand in the text itself";
};

TEST_F(TweenTest, ARecordLivesUntilItsOwnCallIsOver) {
  std::shared_ptr<Quest> kept(new Quest);
  std::string read;
  // kept is the last owner outside the tween. The call lets go of it and reads on through the
  // plain pointer, so the tween must hold the quest until the call returns.
  const auto end = [&kept, &read, quest = kept.get()] {
    kept = nullptr;
    read += quest->name;
  };
  Tweens::Delay(kept.get(), 0.1f, end);
  Run(0.2f);
  EXPECT_EQ(read, Quest().name);
  kept.reset(new Quest);
  // Here the call names no owner and the quest is that of the sequence, which must therefore keep
  // it alive while the call runs.
  Sequence::New(kept.get()).AppendCallback({}, [&kept, &read, quest = kept.get()] {
    kept = nullptr;
    read = quest->name;
  });
  Run(0.2f);
  EXPECT_EQ(read, Quest().name);
}

}  // namespace
}  // namespace engine
