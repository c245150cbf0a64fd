/*
 * Runs a Scroller through a table of courses, writes down where it goes and compares the text with
 * a golden one. In a course the finger's steps come first, then one closing action, then up to 100
 * frames of 0.02 s. A new or renamed course changes the text, so the golden one has to change with
 * it.
 */
#include "Golden.h"
#include "engine/ui/Scroller.h"

namespace engine {
namespace {

// Of each way to touch something that scrolls, over 1000 units: where it is every tenth of a second, and where it would
// come to rest.
TEST(ScrollerTest, ComesToRestWhereItDid) {
  struct Course {
    const char* name;
    float from;
    std::vector<float> steps;  // of the finger, in each frame
    // Runs once, after the last step of the finger. It is a plain function pointer, so these
    // lambdas can't capture anything.
    void (*then)(Scroller&);
  };
  const auto release = [](Scroller& it) { it.Release(); };
  const Course courses[] = {
      {"moved and left there", 300, {10, 10, 10, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}, release},
      {"a small swing", 300, {4, 8, 12}, release},
      {"a great one, back", 900, {-10, -30, -50, -50}, release},
      {"beyond its end", 950, {30, 30, 30, 30, 0, 0, 0, 0, 0, 0}, release},
      {"before its beginning", 20, {-30, -30, -30, -30}, release},
      {"the finger is lost", 950, {30, 30, 30, 30}, [](Scroller& it) { it.Drop(); }},
      {"let go, it goes to a place", 100, {5, 10, 15}, [](Scroller& it) { it.Release(), it.GoTo(700); }},
      {"put elsewhere while it flies",
       100,
       {20, 40, 60},
       [](Scroller& it) { it.Release(), it.Step(0.1f), it.Jump(400); }},
      {"put elsewhere on its way to a place", 100, {}, [](Scroller& it) { it.GoTo(900), it.Step(0.1f), it.Jump(400); }},
      {"caught on its way to a place",
       100,
       {},
       [](Scroller& it) { it.GoTo(900), it.Step(0.1f), it.Hold(), it.Release(); }},
      {"it became shorter", 800, {}, [](Scroller& it) { it.most = 500; }},
      {"it became shorter once it had reached a place",
       100,
       {},
       [](Scroller& it) {
         // Goes on until it has arrived, so that nothing moves any more when the end falls from
         // 1000 to 500.
         it.GoTo(900);
         while (it.Step(0.02f)) {
         }
         it.most = 500;
       }},
      {"it holds next to nothing", 0, {10, 10}, [](Scroller& it) { it.most = -50, it.Release(); }},
  };
  std::string text;
  for (const Course& course : courses) {
    Scroller it;
    it.most = 1000;
    it.Jump(course.from);
    // Without steps no finger holds it, and the action finds it at rest.
    if (!course.steps.empty()) it.Hold();
    for (const float step : course.steps) it.Drag(step), it.Step(0.02f);
    course.then(it);
    text += fmt::format("{}, towards {:.1f} , {}:", course.name, it.Landing(), it.Flies() ? "flying" : "slow");
    for (int frame = 0; frame < 100; frame++) {
      const bool goesOn = it.Step(0.02f);
      // Five frames are 0.1 s; the frame in which it stops is written as well.
      if (frame % 5 == 0 || !goesOn) text += fmt::format(" {:.1f}", it.position);
      if (!goesOn) break;
    }
    text += "\n";
  }
  ExpectGolden("scroller", text, 0.1);
}

}  // namespace
}  // namespace engine
