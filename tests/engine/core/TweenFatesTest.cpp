#include "Golden.h"
#include "TestGame.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Tweens.h"

using namespace engine;

// Every kind of tween meets everything that can happen to one halfway. What follows stands in `golden/tweens.txt`: its
// value after each eighth of a second, and what it calls meanwhile.
class TweenFatesTest : public TestGame {
 protected:
  Tween To(float end, float seconds = 0.5f) {
    return Tweens::To(
               object, [this] { return value; }, [this](float v) { value = v; }, end, seconds)
        .Eased(Ease::Linear);
  }
  TweenCall Say(const char* word) {
    return {{}, [this, word] { said += std::string(" ") + word; }};
  }
  Sequence Row() {  // two movements with a call and a pause between them
    const Sequence row = Sequence::New(object);
    row.Append(To(6, 0.25f)).AppendCallback(Say("passes")).AppendInterval(0.125f).Append(To(10, 0.25f));
    return row;
  }
  void Step(float seconds = 0.125f) {
    const float before = value;
    updates = 0;
    Tweens::Step(seconds, seconds * 2);
    text += value == before && updates == 0 ? " -" : fmt::format(" {:.4g}", value);
    if (updates > 1) text += fmt::format(" told {} times", updates);
    if (updates == 0 && value != before) text += " untold";
    text += std::exchange(said, "");
    shown = value;
  }
  static std::string StateOf(const Tween& tween) {
    return fmt::format("{}{}{}", tween.IsActive() ? "there" : "gone", tween.IsPlaying() ? ", playing" : "",
                       tween.IsComplete() ? ", complete" : "");
  }

  SceneObject* object = nullptr;
  float value = 0, shown = 0;
  int updates = 0;
  bool hasActed = false;
  std::string said, text;
};

TEST_F(TweenFatesTest, EachKindGoesOnAsBeforeWhateverHappensToIt) {
  const std::pair<const char*, std::function<Tween()>> kinds[] = {
      {"plain", [&] { return To(10); }},
      {"at once", [&] { return To(10, 0).Looped(2).Delayed(0.375f); }},
      {"after a while", [&] { return To(10).Delayed(0.25f); }},
      {"by what it finds", [&] { return To(10).Relative().Eased(Ease::InQuad); }},
      {"from a value", [&] { return To(10).FromValue(); }},
      {"by speed", [&] { return To(10, 12).WithSpeed(); }},
      {"in three rounds", [&] { return To(10, 0.25f).Looped(3); }},
      {"back and forth", [&] { return To(10, 0.25f).Looped(3, Loop::Yoyo); }},
      {"on and on", [&] { return To(10, 0.25f).Looped(3, Loop::Add).Delayed(0.125f); }},
      {"for ever", [&] { return To(10, 0.25f).Looped(-1, Loop::Yoyo); }},
      {"kept", [&] { return To(10).Kept(); }},
      {"in real time", [&] { return To(10, 1).Unscaled(); }},
      {"slowly", [&] { return To(10).TimeScaled(0.5f); }},
      {"a call", [&] { return Tweens::Delay(object, 0.5f, Say("calls")); }},
      {"a row", [&] { return Row(); }},
      {"a row in two rounds", [&] { return Row().Looped(2); }},
      {"a row back and forth", [&] { return Row().Looped(2, Loop::Yoyo).Kept(); }},
      {"a row in a row",
       [&] {
         const Sequence outer = Sequence::New(object);
         outer.AppendInterval(0.125f).Append(Row().TimeScaled(2)).Append(To(0, 0.25f).OnComplete(Say("last")));
         return outer;
       }},
      {"a row that ends in what never does",
       [&] {
         const Sequence row = Sequence::New(object);
         row.Append(To(6, 0.25f)).Append(To(10, 0.25f).Looped(-1, Loop::Yoyo).OnLoop(Say("swings")));
         return row.Looped(2);
       }},
      {"in a row of nobody",
       [&] {
         const Sequence row = Sequence::New({});
         row.AppendInterval(0.125f).Append(To(10)).AppendCallback(Say("passes"));
         return row;
       }},
  };
  const auto fromWithin = [&](const Tween& tween, void (*act)(const Tween&)) {
    hasActed = false;
    const auto once = [this, tween, act] {
      if (!std::exchange(hasActed, true)) act(tween);
    };
    tween.OnUpdate({{}, once});
  };
  const std::pair<const char*, std::function<void(const Tween&)>> fates[] = {
      {"left alone", [](const Tween&) {}},
      {"waits a while", [&](const Tween& t) { t.Pause(), Step(), Step(), t.Play(); }},
      {"begins anew", [](const Tween& t) { t.Restart(); }},
      {"put back, later played", [&](const Tween& t) { t.Rewind(), Step(), t.Play(); }},
      {"completed", [](const Tween& t) { t.Complete(); }},
      {"killed", [](const Tween& t) { t.Kill(); }},
      {"killed at its end", [](const Tween& t) { t.Kill(true); }},
      {"faster", [](const Tween& t) { t.TimeScaled(2); }},
      {"a long frame", [&](const Tween&) { Step(0.6f); }},
      {"its owner is gone", [&](const Tween&) { object->Destroy(); }},
      {"its owner's are killed", [&](const Tween&) { Tweens::Kill(object); }},
      {"found by its name", [](const Tween&) { Tweens::Kill("it", true); }},
      {"another one takes over", [&](const Tween&) { To(-4); }},
      {"begins anew from within", [&](const Tween& t) { fromWithin(t, [](const Tween& own) { own.Restart(); }); }},
      {"completed from within", [&](const Tween& t) { fromWithin(t, [](const Tween& own) { own.Complete(); }); }},
      {"killed from within", [&](const Tween& t) { fromWithin(t, [](const Tween& own) { own.Kill(); }); }},
  };
  for (const auto& [kind, make] : kinds) {
    text += fmt::format("{}, {:.4g} s\n", kind, [&] {
      object = SceneObject::Make("object");
      const Tween tween = make();
      const float seconds = tween.Duration();
      Tweens::KillAll();
      return seconds;
    }());
    for (const auto& [fate, happen] : fates) {
      object = SceneObject::Make("object");
      value = 2;
      const Tween tween = make().WithId("it");
      tween.OnStart(Say("begins")).OnLoop(Say("round")).OnComplete(Say("ends")).OnUpdate({{}, [this] { updates++; }});
      text += fmt::format("  {}:", fate);
      for (int i = 0; i < 3; i++) Step();
      text += " |";
      happen(tween);
      if (value != shown) text += fmt::format(" at {:.4g}", value);
      text += std::exchange(said, "") + " (" + StateOf(tween) + ")";
      for (int i = 0; i < 8; i++) Step();
      text += " " + StateOf(tween) + "\n";
      Tweens::KillAll();
    }
  }
  ExpectGolden("tweens", text, 0.002);
}
