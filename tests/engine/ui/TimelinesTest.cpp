/*
 * Plays named timelines from JSON on objects in a scene and checks places, colours, numbers and
 * waiters at chosen moments. Play() starts one by name and replaces the one that runs, PlayToEnd()
 * lets a coroutine wait for the end, and Timelines::Make() gives one to another sequence. The
 * "after" of a step counts from the beginning of its timeline, not from the step before; the
 * expected times and durations rest on that. The later tests play timelines that come with the
 * kit, without JSON of their own.
 */
#include "KitGame.h"
#include "engine/core/Time.h"
#include "engine/ui/Counter.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Timelines.h"

namespace engine {
namespace {

// A timeline can drive turns as "Lid.turns", and it belongs to one object. openedEver is shared by
// all Lids and outlives them, so it can be read after one is destroyed; it goes on counting from
// test to test, so compare it with a value read just before.
struct Lid : Component {
  static inline int openedEver = 0;
  int turns = 0;
  void Open() { turns++, openedEver++; }
  RECORD(Lid, turns)
  ACTIONS(Lid, Open)
};
COMPONENT(Lid);

class TimelinesTest : public KitGame {
 protected:
  // "idle" starts by itself and swings y from 0 to 10 and back in 0.4 s. "open" calls Open and
  // shows the burst at 0.2 s, fades to 0.5 until 0.4 s and rests for 0.1, so it lasts 0.5.
  Timelines* MakeChest() {
    WriteAsset("chest.json", R"json({ "size": [100, 100], "Lid": {}, "Image": {},
      "Timelines": { "start": "idle", "timelines": [
        { "name": "open", "rest": 0.1, "steps": [
          { "after": 0.2, "seconds": 0.2, "call": "Open" }, { "after": 0.2, "active": true, "target": "burst" },
          { "seconds": 0.4, "alpha": 0.5, "ease": "Linear" } ] },
        { "name": "idle", "loops": true, "steps": [
          { "seconds": 0.2, "rounds": 2, "swings": true, "ease": "Linear", "at": [0, 10], "isRelative": true } ] } ] },
      "children": [ { "name": "burst", "active": false, "size": [1, 1] } ] })json");
    return Make<Timelines>("chest");
  }
};

TEST_F(TimelinesTest, PlaysOneAtATimeAndCallsWhatIsBound) {
  Timelines* chest = MakeChest();
  Rect* rect = chest->Get<Rect>();
  StepSeconds(0.2);
  EXPECT_NEAR(rect->AnchoredPosition().y, 10, 0.1f);
  // Makes 0.9 s in all: two swings take 0.8, and 0.1 of the 0.2 on the way up gives 5.
  StepSeconds(0.7);
  EXPECT_NEAR(rect->AnchoredPosition().y, 5, 0.1f);  // the third round, at a quarter

  chest->Play("open");
  EXPECT_EQ(rect->AnchoredPosition().y, 0);  // "open" begins where the loop had begun
  EXPECT_FLOAT_EQ(chest->Duration("open"), 0.5f);
  StepSeconds(0.3);
  EXPECT_EQ(chest->Get<Lid>()->turns, 1);
  EXPECT_TRUE(chest->Object().Child(0)->IsActive());
  // After 0.3 of 0.4 s the fade is at 1 - 0.5 * 0.75 = 0.625.
  EXPECT_NEAR(chest->Get<Image>()->Alpha(), 0.625f, 0.01f);
  EXPECT_THROW(chest->Play("shut"), Error);
}

TEST_F(TimelinesTest, WhoWaitsForAReplacedOneNeverGoesOn) {
  Timelines* chest = MakeChest();
  std::string trace;
  // The name comes by value, as a coroutine keeps its own copy of it while it waits. The trace is
  // a pointer and must outlive the Task.
  const auto wait = [](Timelines* from, std::string name, std::string* trace) -> Task<> {
    co_await from->PlayToEnd(name);
    *trace += name + " ";
  };
  const Task<> idle = wait(chest, "idle", &trace);
  StepSeconds(0.5);
  EXPECT_EQ(trace, "idle ");  // a loop counts as ended after its first round
  const Task<> replaced = wait(chest, "open", &trace);
  StepSeconds(0.2);
  const Task<> second = wait(chest, "open", &trace);
  // The first wait is done as soon as it is replaced, but what follows its co_await never runs;
  // otherwise "open " would be in the trace twice.
  EXPECT_TRUE(replaced.IsDone());
  // Counted from the second start, 0.4 s is short of the 0.5 that "open" lasts, and the 0.2 below
  // go past it.
  StepSeconds(0.4);
  EXPECT_EQ(trace, "idle ");
  StepSeconds(0.2);
  EXPECT_EQ(trace, "idle open ");
}

TEST_F(TimelinesTest, InAnotherSequenceItEndsWithItsObject) {
  Timelines* chest = MakeChest();
  const Sequence sequence = Sequence::New({});
  // Open would be called at 0.2 + 0.2 = 0.4 s, well within the second that is stepped after
  // Destroy().
  sequence.AppendInterval(0.2f).Append(chest->Make("open"));
  Step();
  const int before = Lid::openedEver;
  chest->Object().Destroy();
  StepSeconds(1);
  EXPECT_EQ(Lid::openedEver, before);
}

TEST_F(TimelinesTest, StandsStillWhileHiddenAndGoesOnInAPausedRun) {
  Timelines* chest = MakeChest();
  Time::SetScale(0);
  // With a start left, "idle" would begin when the chest is shown again and take the place of
  // "open".
  chest->start.clear();
  chest->Play("open");
  StepSeconds(0.2);
  chest->Object().SetActive(false);
  StepSeconds(1);
  // Half of the fade is done, 1 - 0.5 * 0.5 = 0.75, and the hidden second adds nothing. The other
  // half follows once the chest is shown.
  EXPECT_NEAR(chest->Get<Image>()->Alpha(), 0.75f, 0.01f);
  chest->Object().SetActive(true);
  StepSeconds(0.2);
  EXPECT_NEAR(chest->Get<Image>()->Alpha(), 0.5f, 0.01f);
}

TEST_F(TimelinesTest, GivesBackWhatItChangedBeforeItsNextUse) {
  WriteAsset("zone.json", R"json({ "size": [1, 1], "Image": { "tileScale": 0.1 }, "Timelines": { "start": "grow",
    "timelines": [ { "name": "grow", "givesBack": true,
      "steps": [ { "seconds": 0.5, "numbers": { "Image.tileScale": 0.5 } } ] } ] } })json");
  Image* const zone = Make<Image>("zone");
  for (int use = 0; use < 3; use++) {
    // In the later rounds this is read without a step after SetActive(true), so the 0.1 of the
    // template must be back by the time the object is shown.
    EXPECT_EQ(zone->tileScale, 0.1f);
    StepSeconds(0.6);
    EXPECT_EQ(zone->tileScale, 0.5f);
    zone->Object().SetActive(false);
    zone->Object().Renew();
    zone->Object().SetActive(true);
  }
}

TEST_F(TimelinesTest, WhatEndsHalfWayIsNotPlayedToItsEnd) {
  WriteAsset("box.json", R"json({ "size": [9, 9], "Lid": {}, "Timelines": { "timelines": [
    { "name": "open", "finishes": true, "steps": [ { "seconds": 0.4, "at": [9, 9] }, { "after": 0.4, "call": "Open" } ] } ] } })json");
  for (const bool isHidden : {true, false}) {
    auto* box = Make<Timelines>("box");
    box->Play("open");
    Step();
    const int before = Lid::openedEver;
    // Open is due at 0.4 s, long after these few frames. Hiding carries a timeline with "finishes"
    // to its end, the call included, which makes 1; destroying the object calls nothing more,
    // which makes 0.
    isHidden ? box->Object().SetActive(false) : box->Object().Destroy();
    Step(2);
    EXPECT_EQ(Lid::openedEver - before, isHidden ? 1 : 0);
  }
}

TEST_F(TimelinesTest, LastsAsLongAsItsSteps) {
  WriteAsset("bell.json", R"json({ "size": [9, 9], "Lid": {}, "Timelines": { "timelines": [
    { "name": "ring", "steps": [ { "seconds": 0.2, "shake": 20, "shakeTurn": 30 }, { "after": 0.1, "seconds": 0.2, "rounds": 3, "scale": [1, 1, 1] } ] },
    { "name": "count", "steps": [ { "seconds": 1, "ease": "Linear", "numbers": { "Lid.turns": 10 } } ] } ] } })json");
  auto* bell = Make<Timelines>("bell");
  // The step that ends last decides: 0.1 + 3 rounds * 0.2 = 0.7.
  EXPECT_FLOAT_EQ(bell->Duration("ring"), 0.7f);
  const Vec3 rest = bell->Object().LocalPosition();
  const Tween ringing = bell->Play("ring");
  EXPECT_FLOAT_EQ(ringing.Duration(), 0.7f);
  StepSeconds(0.1);
  EXPECT_NE(bell->Object().LocalEuler(), Vec3(0));
  // At 0.25 s the shake of 0.2 is over and must leave place and turn as they were, although the
  // timeline goes on until 0.7.
  StepSeconds(0.15);
  EXPECT_EQ(bell->Object().LocalPosition(), rest);
  EXPECT_EQ(bell->Object().LocalEuler(), Vec3(0));
  bell->Play("count");
  StepSeconds(0.58);
  EXPECT_EQ(bell->Get<Lid>()->turns, 6);  // rounded to the nearest whole number
  bell->Get<Lid>()->turns = 4;
  bell->Play("count");
  // From 4 to 10 it is at 4 + 6 * 0.52 = 7.12, so 7; a start from 0 would give 5.
  StepSeconds(0.52);
  EXPECT_EQ(bell->Get<Lid>()->turns, 7) << "on from what it was";
}

// At first each timeline runs for 0.1 of its 1000 s: something must have moved, but stay within
// 0.5 of where it was. A size that began at 0 and not at 100 would fail here. Then each is
// completed and must reach its goal without touching the other values.
TEST_F(TimelinesTest, WhateverChangesBeginsWhereItIs) {
  WriteAsset("materials/hit.json", R"({ "kind": "Material", "_Glow": 10 })");
  WriteAsset("thing.json", R"json({ "size": [100, 50], "at": [5, 6], "scale": [2, 2, 2], "Image": {
      "material": "materials/hit", "kind": "Filled", "fillAmount": 0.5, "offset": [0.1, 0.2], "tileScale": 0.3,
      "color": [0.1, 0.2, 0.3, 0.4] }, "Timelines": { "timelines": [
    { "name": "at", "steps": [ { "seconds": 1000, "at": [900, 800] } ] },
    { "name": "size", "steps": [ { "seconds": 1000, "size": [700, 600] } ] },
    { "name": "scale", "steps": [ { "seconds": 1000, "scale": [9, 9, 9] } ] },
    { "name": "turn", "steps": [ { "seconds": 1000, "turn": [0, 0, 90] } ] },
    { "name": "alpha", "steps": [ { "seconds": 1000, "alpha": 1 } ] },
    { "name": "color", "steps": [ { "seconds": 1000, "color": [0.9, 0.8, 0.7, 0.6] } ] },
    { "name": "fill", "steps": [ { "seconds": 1000, "fill": 1 } ] },
    { "name": "offset", "steps": [ { "seconds": 1000, "offset": [0.6, 0.9] } ] },
    { "name": "material", "steps": [ { "seconds": 1000, "material": { "_Glow": 90 } } ] },
    { "name": "number", "steps": [ { "seconds": 1000, "numbers": { "Image.tileScale": 9, "Image.keepsShape": 1 } } ] } ] } })json");
  auto* thing = Make<Timelines>("thing");
  Image& image = *thing->Get<Image>();
  const Rect& rect = *thing->Get<Rect>();
  // The numbers in ends below are places in this list, so a new value belongs at its end.
  const auto look = [&] {
    const Vec2 at = rect.AnchoredPosition(), size = rect.Size();
    const Color color = image.color;
    return std::vector<float>{at.x,
                              at.y,
                              size.x,
                              size.y,
                              thing->Object().LocalScale().x,
                              thing->Object().LocalEuler().z,
                              image.Alpha(),
                              color.r,
                              color.g,
                              color.b,
                              image.FillAmount(),
                              image.offset.x,
                              image.offset.y,
                              image.material->GetFloat("_Glow"),
                              image.tileScale,
                              image.keepsShape ? 1.0f : 0.0f};
  };
  Step();
  for (const Timeline& each : thing->timelines) {
    const std::vector<float> before = look();
    thing->Play(each.name);
    StepSeconds(0.1);
    const std::vector<float> now = look();
    for (size_t i = 0; i < now.size(); i++) EXPECT_NEAR(now[i], before[i], 0.5) << each.name << " " << i;
    EXPECT_NE(now, before) << each.name;
    thing->Stop();
  }
  // Each timeline ends with these values and changes nothing else.
  const std::map<std::string, std::map<size_t, float>> ends = {
      {"at", {{0, 900}, {1, 800}}}, {"size", {{2, 700}, {3, 600}}},
      {"scale", {{4, 9}}},          {"turn", {{5, 90}}},
      {"alpha", {{6, 1}}},          {"color", {{6, 0.6f}, {7, 0.9f}, {8, 0.8f}, {9, 0.7f}}},
      {"fill", {{10, 1}}},          {"offset", {{11, 0.6f}, {12, 0.9f}}},
      {"material", {{13, 90}}},     {"number", {{14, 9}, {15, 1}}}};
  for (const Timeline& each : thing->timelines) {
    // Read anew for each timeline, as those before it have left their end values in place.
    std::vector<float> wanted = look();
    // at() throws for a name it doesn't have, so a timeline added to the JSON needs an entry in
    // ends.
    for (const auto& [place, value] : ends.at(each.name)) wanted[place] = value;
    thing->Play(each.name).Complete();
    Step();
    const std::vector<float> now = look();
    for (size_t i = 0; i < now.size(); i++) EXPECT_NEAR(now[i], wanted[i], 0.05f) << each.name << " " << i;
  }
}

TEST_F(TimelinesTest, OneThatHidesItsOwnObjectTellsItsEnd) {
  WriteAsset("lid.json", R"json({ "size": [9, 9], "Image": {}, "Timelines": { "start": "idle", "timelines": [
    { "name": "idle", "loops": true, "steps": [ { "seconds": 0.2, "at": [0, 10] } ] },
    { "name": "close", "steps": [ { "seconds": 0.2, "alpha": 0 }, { "after": 0.2, "active": false } ] } ] } })json");
  Timelines* lid = Make<Timelines>("lid");
  // The last step of "close" switches off the very object that plays it, and the wait has to end
  // all the same.
  const Task<> closing = lid->PlayToEnd("close");
  StepSeconds(0.5);
  EXPECT_FALSE(lid->Object().IsActive());
  EXPECT_TRUE(closing.IsDone());
  lid->Object().SetActive(true);
  bool isClosed = false;
  // IsDone() is true of a replaced wait as well, so this time the end itself is listened for. It
  // also shows that "close" works a second time, after the object was switched off by it.
  lid->Play("close").OnComplete({}, [&isClosed] { isClosed = true; });
  StepSeconds(0.5);
  EXPECT_TRUE(isClosed);
}

TEST_F(TimelinesTest, ATemplateAddsItsOwnAndReplacesByName) {
  WriteAsset("lamp.json", R"json({ "size": [9, 9], "Image": {}, "Counter": {}, "Timelines": { "timelines": [
    { "name": "on", "steps": [ { "alpha": 1 } ] }, { "name": "off", "steps": [ { "alpha": 0 } ] } ] } })json");
  // The torch replaces the lamp's "off" by its name, adds "shine" and keeps "on" as it was.
  WriteAsset("torch.json", R"json({ "use": "lamp", "Timelines": { "timelines": [
    { "name": "off", "steps": [ { "alpha": 0.25 } ] }, { "name": "shine", "steps": [
      { "seconds": 1, "ease": "Linear", "material": { "_ShineLocation": 1 }, "numbers": { "Image.tileScale": 3, "Counter.value": 500 } } ] } ] } })json");
  Timelines* torch = Make<Timelines>("torch");
  Image* image = torch->Get<Image>();
  torch->Play("off");
  Step();
  EXPECT_EQ(image->Alpha(), 0.25f);
  torch->Play("on");
  Step();
  EXPECT_EQ(image->Alpha(), 1);
  // Gives the tween a known beginning. Half of the second then makes 0.5 on the way from 0 to 1,
  // as it makes 2 for tileScale from 1 to 3 and 250 for the counter from 0 to 500.
  image->OwnMaterial().SetFloat("_ShineLocation", 0);
  torch->Play("shine");
  StepSeconds(0.5);
  EXPECT_NEAR(image->OwnMaterial().GetFloat("_ShineLocation"), 0.5f, 0.03f);
  EXPECT_NEAR(image->tileScale, 2, 0.05f);
  EXPECT_NEAR(torch->Get<Counter>()->value, 250, 15);
  // Names that must fail when the template is loaded, not when it is played: an unknown field, a
  // part of a number, a field that isn't a single number, no field at all, and a component that
  // the lamp doesn't have. The doubled braces below are how fmt writes one.
  for (const char* none : {"Image.pace", "Image.tileScale.x", "Image.offset", "Image", "Lid.value"}) {
    WriteAsset("bad.json", fmt::format(R"json({{ "use": "lamp", "Timelines": {{ "timelines": [
      {{ "name": "on", "steps": [ {{ "numbers": {{ "{}": 3 }} }} ] }} ] }} }})json",
                                       none));
    EXPECT_THROW(Assets::Load<Template>("bad"), Error) << none;
  }
}

TEST_F(TimelinesTest, PagesChangeInAPausedRunAndAreNeverLeftHalfWay) {
  Time::SetScale(0);
  Timelines *first = Make<Timelines>("kit/page"), *second = Make<Timelines>("kit/page");
  second->Object().SetActive(false);
  bool hasLeft = false;
  // hasLeft becomes true just when the wait reaches its end; IsDone() would be true of a replaced
  // one, too.
  const auto leave = [](Timelines* page, bool* hasLeft) -> Task<> {
    co_await page->PlayToEnd("toLeft");
    *hasLeft = true;
  };
  const Task<> leaving = leave(first, &hasLeft);
  second->Play("fromRight");
  StepSeconds(0.1);
  EXPECT_FALSE(first->Get<Group>()->catchesTouches);
  EXPECT_GT(second->Get<Rect>()->AnchoredPosition().x, 10);
  // No step follows before the next three checks, so switching off the canvas must itself bring
  // both timelines to their end: one page in its place and opaque, the other switched off.
  canvas->SetActive(false);  // switches off the screen with both
  EXPECT_EQ(second->Get<Rect>()->AnchoredPosition().x, 0);
  EXPECT_EQ(second->Get<Group>()->alpha, 1);
  EXPECT_FALSE(first->Object().IsActive());
  StepSeconds(0.1);
  EXPECT_TRUE(hasLeft);

  canvas->SetActive(true);
  // The first page was switched off by its own "toLeft", so playing "fromLeft" has to bring it
  // back, touches included.
  first->Play("fromLeft");
  second->Play("toRight");
  StepSeconds(0.4);
  EXPECT_TRUE(first->Object().IsActive() && first->Get<Group>()->catchesTouches);
  EXPECT_EQ(first->Get<Rect>()->AnchoredPosition().x, 0);
  EXPECT_FALSE(second->Object().IsActive());
}

TEST_F(TimelinesTest, ACurtainHidesTheScreenAndGoes) {
  Timelines* curtain = Make<Timelines>("kit/curtain");
  const Rect* cloth = curtain->Object().FindDescendant("cloth")->Get<Rect>();
  // For the curtain "close" means that the cloth covers the screen; "open" takes it away and
  // switches the whole curtain off at the end.
  curtain->Play("close");
  StepSeconds(0.5);
  EXPECT_EQ(cloth->AnchoredPosition().y, 0);
  EXPECT_TRUE(Canvas::GraphicAt({500, 500}));  // objects below it can't be tapped
  curtain->Play("open");
  StepSeconds(0.5);
  EXPECT_FALSE(curtain->Object().IsActive());
}

// Timelines that belong to parts of the kit.
TEST_F(TimelinesTest, KitPartsMove) {
  Timelines* toast = Make<Timelines>("kit/toast");
  toast->Play("show");
  StepSeconds(0.5);
  toast->Play("show");  // begins again from the middle
  // Checked without a step: a toast that is already seen must not vanish for a moment when it
  // begins again.
  EXPECT_EQ(toast->Get<Group>()->alpha, 1);
  StepSeconds(1.5);
  EXPECT_EQ(toast->Get<Group>()->alpha, 1) << "two lines take that long to read";
  EXPECT_GT(toast->Get<Rect>()->AnchoredPosition().y, 100);
  // Now 2 s have passed since the second Play(), and the toast is gone.
  StepSeconds(0.5);
  EXPECT_EQ(toast->Get<Group>()->alpha, 0);
  EXPECT_EQ(toast->Get<Rect>()->AnchoredPosition().y, 140);

  Timelines* tooltip = Make<Timelines>("kit/tooltip");
  const SceneObject* shown = tooltip->Object().FindDescendant("cg");
  tooltip->Play("open");
  // By 0.2 s the scale has shot beyond 1, and it must settle on exactly 1 in the next 0.2.
  StepSeconds(0.2);
  EXPECT_GT(shown->LocalScale().x, 1);
  StepSeconds(0.2);
  EXPECT_EQ(shown->LocalScale(), Vec3(1));
  tooltip->Play("close");
  StepSeconds(0.4);
  // x and y shrink to nothing, while z keeps its 1.
  EXPECT_EQ(shown->LocalScale(), Vec3(0, 0, 1));

  Timelines* spinner = Make<Timelines>("kit/spinner");
  // Nothing plays the spinner here; it has to turn by itself once it is made.
  StepSeconds(0.45);
  EXPECT_NEAR(spinner->Object().LocalEuler().z, 270, 5);
}

}  // namespace
}  // namespace engine
