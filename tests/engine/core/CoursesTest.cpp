#include "Golden.h"
#include "TestGame.h"
#include "engine/core/Curve.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Tweens.h"
#include "engine/data/Numbers.h"

using namespace engine;

// Places of moving things, compared with recorded ones.
class CoursesTest : public TestGame {
 protected:
  template <class... Numbers>
  void Note(Numbers... numbers) {
    ((text += fmt::format("{:.3f} ", numbers + 0.0f)), ...);
  }
  void Note(Vec3 v) { Note(v.x, v.y, v.z); }
  void Name(std::string_view name) { text += fmt::format("\n{}: ", name); }
  // Notes where something is each tenth of a second.
  void Follow(std::string_view name, const std::function<void(SceneObject*)>& move) {
    SceneObject* const object = SceneObject::Make("object");
    object->SetLocalPosition({1, 2, 3});
    object->SetLocalEuler({10, 20, 30});
    move(object);
    Name(name);
    for (int i = 0; i < 9; i++) {
      Step(5);
      Note(object->LocalPosition());
      Note(object->LocalEuler());
      Note(object->LocalScale());
      text += " ";
    }
    object->Destroy();
  }
  std::string text;
};

TEST_F(CoursesTest, EverythingMovesAsBefore) {
  for (const auto& [name, value] : EnumInfoOf(Ease()).Values()) {
    Name(name);
    for (int i = 0; i <= 10; i++) Note(ApplyEase(Ease{value}, static_cast<float>(i) / 10));
  }
  Name("a high Back");
  for (int i = 0; i <= 10; i++) Note(ApplyEase(Ease::InOutBack, static_cast<float>(i) / 10, 4));
  Curve curve;
  curve.keys = {{0, 1, 0, 3}, {1, 2, -1, 0}, {4, 0, 0.5f, 0}};
  Name("a curve");
  for (int i = -2; i <= 10; i++) Note(curve.At(static_cast<float>(i) / 2));

  for (const float most : {1e30f, 4.0f}) {
    Name("damped");
    float place = 1, speed = -5;
    for (int i = 0; i < 12; i++) Note(place = SmoothDamp(place, 9, speed, 0.5f, i == 6 ? 0 : 0.1f, most), speed);
  }
  Name("between");
  for (int i = -1; i <= 5; i++) Note(Lerp(2, 6, i / 4.0f), SmoothStep(2, 6, i / 4.0f));

  const Vec3 ends[] = {{4, -2, 1}, {200, 70, 300}, {0, 0, -5}, {-1, 0, 0.01f}};
  Name("mathematics");
  for (const Vec3& from : ends) {
    Note(EulerOf(FromEuler(from)));
    Note(EulerOf(LookRotation(from)));
    Note(EulerOf(LookRotation(from, {1, 1, 0})));
    for (const Vec3& to : ends) {
      Note(MoveToward(from, to, 3)), Note(MoveToward(from, to, -3));
      Note(TurnToward(from, to, 0.5f, 2)), Note(TurnToward(from, to, -0.5f, 2));
      Note(RotateAround(from, to, 40));
    }
  }

  Note(EulerOf(LookRotation({0, 2, 0}, {0, 1, 0}))), Note(EulerOf(LookRotation({2, 0, 0}, {1, 0, 0})));

  const std::pair<const char*, std::function<void(SceneObject*)>> moves[] = {
      {"to a place", [](SceneObject* o) { Tweens::Move(o, {5, 5, 5}, 0.5f); }},
      {"along an axis", [](SceneObject* o) { Tweens::MoveLocalAxis(o, 1, 5, 0.5f).Delayed(0.2f); }},
      {"growing", [](SceneObject* o) { Tweens::Scale(o, 3, 0.5f).Eased(Ease::OutBack, 3); }},
      {"turned to", [](SceneObject* o) { Tweens::Rotate(o, {0, 0, 340}, 0.5f); }},
      {"turned by", [](SceneObject* o) { Tweens::Turn(o, {0, 0, 500}, 0.5f); }},
      {"shaken", [](SceneObject* o) { Tweens::ShakePosition(o, 0.6f, {.strength = 2, .randomness = 40}); }},
      {"shaken to the end", [](SceneObject* o) { Tweens::ShakePosition(o, 0.6f, {.vibrato = 20, .fadesOut = false}); }},
      {"rocked", [](SceneObject* o) { Tweens::ShakeRotation(o, 0.6f, {.strength = 20}); }},
      {"punched", [](SceneObject* o) { Tweens::PunchScale(o, {1, 0.5f, 0}, 0.6f, 8, 0.5f); }},
      {"pushed", [](SceneObject* o) { Tweens::PunchPosition(o, {1, 0.5f, 0}, 0.6f); }},
      {"by speed", [](SceneObject* o) { Tweens::MoveLocal(o, {9, 2, 3}, 20).WithSpeed(); }},
      {"in rounds", [](SceneObject* o) { Tweens::MoveLocal(o, {5, 5, 5}, 0.23f).Looped(3, Loop::Yoyo); }},
      {"in a sequence",
       [](SceneObject* o) {
         const Sequence inner = Sequence::New(o);
         inner.Append(Tweens::Scale(o, 2, 0.1f)).AppendInterval(0.1f).Append(Tweens::Scale(o, 0.5f, 0.1f));
         const Sequence sequence = Sequence::New(o);
         sequence.Append(Tweens::MoveLocalAxis(o, 0, 5, 0.2f))
             .Join(Tweens::MoveLocalAxis(o, 1, 5, 0.3f))
             .Append(inner)
             .Prepend(Tweens::MoveLocalAxis(o, 2, 5, 0.1f))
             .PrependInterval(0.1f)
             .Join(Tweens::Turn(o, {0, 0, 90}, 0.2f))
             .Insert(0.15f, Tweens::MoveLocalAxis(o, 2, 0, 0.3f));
         sequence.Looped(2, Loop::Yoyo).TimeScaled(1.7f);
       }},
      {"with a faster part, a pause and what joins it",
       [](SceneObject* o) {
         const Sequence sequence = Sequence::New(o);
         sequence.Append(Tweens::MoveLocalAxis(o, 0, 5, 0.4f).TimeScaled(2))
             .Append(Tweens::MoveLocalAxis(o, 1, 5, 0.1f))
             .AppendInterval(0.2f)
             .Join(Tweens::MoveLocalAxis(o, 2, 5, 0.1f))
             .Append(Tweens::Scale(o, 2, 0.1f));
       }},
  };
  for (const auto& [name, move] : moves) Follow(name, move);
  ExpectGolden("courses", text, 0.002);
}

TEST(SmoothDampTest, WithoutAnyTimeItIsThereAtOnce) {
  float speed = 0;
  EXPECT_NEAR(SmoothDamp(1, 9, speed, 0, 0.02f), 9, 0.01f);
  EXPECT_NEAR(SmoothDamp(9, 9, speed, 0, 0.02f), 9, 0.01f);
}

TEST(SmoothDampTest, WhoArrivesTooFastStopsThere) {
  float speed = 100;
  EXPECT_EQ(SmoothDamp(8, 9, speed, 0.5f, 0.1f), 9);
  EXPECT_EQ(speed, 0);
}
