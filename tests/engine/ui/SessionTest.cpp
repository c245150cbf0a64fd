/*
 * Plays one long run of touches and calls on a screen with many controls and compares what follows
 * with a golden text. Listeners gather events in heard, Changes reports what differs in the scene
 * since the last look, and Note() puts both under a title. The steps build on each other:
 * positions, sizes and switches left by one hold for the next, so a step that is added, moved or
 * dropped can change the text of later ones.
 */
#include "Golden.h"
#include "TestGame.h"
#include "engine/Changes.h"
#include "engine/content/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Counter.h"
#include "engine/ui/Entrance.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Timelines.h"
#include "engine/world/Screen.h"

using namespace engine;

// Touches of all kinds on a screen with all controls, and their effects.
class SessionTest : public TestGame {
 protected:
  // The order counts: the template is copied, a step lays it out, and then Changes is made, so
  // that the first layout is not told as a change.
  SessionTest() {
    WriteAsset("cell.json", R"({ "size": [150, 150], "Image": {}, "Button": {} })");
    WriteAsset("screen.json", R"json({ "Rect": {}, "Canvas": {}, "children": [
      { "name": "button", "at": [270, 100], "size": [200, 100], "Image": {}, "Button": {} },
      { "name": "scroll", "at": [-270, 700], "size": [400, 400], "Image": {}, "Mask": { "soft": 30 },
        "ScrollView": { "horizontal": true }, "children": [
          { "name": "content", "anchor": "top-left", "size": [700, 1500], "Image": {}, "Button": {}, "children": [
            { "name": "row", "at": [0, -300], "size": [100, 100] } ] } ] },
      { "name": "strip", "at": [270, 700], "size": [400, 300], "Image": {}, "RecyclingList": { "horizontal": true, "snaps": true, "spacing": 10 },
        "children": [ { "name": "content", "anchor": "top-left", "size": [0, 0] } ] },
      { "name": "shelf", "at": [-270, 200], "size": [400, 400], "Image": {}, "Mask": { "soft": 30 },
        "RecyclingList": { "columns": 2, "spacing": 20, "margins": { "top": 30, "bottom": 40, "left": 10 } },
        "children": [ { "name": "content", "anchor": "top-left", "size": [0, 0] } ] },
      { "name": "slider", "at": [270, 400], "size": [400, 60], "Image": {}, "Slider": { "low": 10, "high": 20, "value": 12 },
        "children": [ { "name": "handle", "size": [60, 60], "Image": {} } ] },
      { "name": "field", "at": [270, 250], "size": [400, 100], "Image": {}, "InputField": { "most": 5 }, "children": [
        { "name": "hint", "size": [10, 10] }, { "name": "text", "size": [400, 100], "Text": { "wraps": false }, "children": [
          { "name": "caret", "anchor": "left", "size": [5, 60], "Image": {} } ] } ] },
      { "name": "chest", "at": [270, -200], "size": [200, 200], "Image": {}, "Group": {}, "Timelines": { "timelines": [
          { "name": "open", "finishes": true, "steps": [ { "seconds": 0.4, "at": [0, 50], "isRelative": true, "turn": [0, 0, 90], "alpha": 0.5 },
            { "after": 0.2, "seconds": 0.2, "scale": [1.5, 1.5, 1], "size": [100, 100], "color": "#ff0000" }, { "after": 0.3, "active": false, "target": "lid" },
            { "seconds": 0.2, "target": "shelf", "numbers": { "RecyclingList.margins.top": 90 } } ] },
          { "name": "wait", "loops": true, "givesBack": true, "steps": [
            { "seconds": 0.4, "rounds": 2, "swings": true, "at": [30, 0], "isRelative": true, "ease": "Linear", "numbers": { "Group.grey": 1 } } ] } ] },
        "children": [ { "name": "lid", "size": [50, 50] } ] },
      { "name": "sum", "at": [270, -500], "size": [300, 80], "Text": {}, "Counter": { "seconds": 0.5 } } ] })json");
    screen = Assets::Load<Template>("screen")->Copy();
    Step();
    changes.emplace(*screen);
    // Makes a listener for events with values of whatever number and type; Told() picks the form
    // of each value. The title is kept as a pointer, so pass a literal.
    const auto hear = [this](const char* what) {
      return [this, what](const auto&... values) {
        heard += fmt::format(" {}", what);
        ((heard += Told(values)), ...);
      };
    };
    Of<Button>("button").clicked.Add(screen, hear("clicked"));
    Of<Slider>("slider").onChanged.Add(screen, hear("changed"));
    for (const char* name : {"strip", "shelf"}) {
      Of<RecyclingList>(name).onScrolling.Add(screen, hear("scrolling"));
      Of<RecyclingList>(name).onSnapped.Add(screen, hear("snapped"));
      // May come many times between two notes, so just the last position is kept and Note() writes
      // it once.
      Of<RecyclingList>(name).onScrolled.Add(screen, [this](float position) { scrolled = position; });
    }
    // "scroll" has no Button of its own; Of() finds the one on its content, so a tap on the page
    // is heard as "row".
    Of<Button>("scroll").clicked.Add(screen, hear("row"));
  }

  static std::string Told(float value) { return fmt::format(" {:.2f}", value); }
  static std::string Told(int value) { return fmt::format(" {}", value); }
  static std::string Told(bool value) { return value ? " yes" : " no"; }
  // A pointer to an object fits this form better than the one for bool, so it is not told as yes
  // or no.
  static std::string Told(const SceneObject* value) { return value ? " seen" : " unseen"; }

  template <class T>
  T& Of(const char* name) const {
    // Looks in the named object and below it, and must find hidden ones too, as the test shows its
    // hidden button again through Of(). Name and component must exist, for the result is used
    // without a check.
    return *screen->FindDescendant(name)->GetInChildren<T>(true);
  }
  void Note(const std::string& what) {
    // Comes before heard is emptied, so that the position belongs to this note.
    if (scrolled) heard += " scrolled to" + Told(*std::exchange(scrolled, {}));
    text += what + ":" + std::exchange(heard, "") + "\n" + changes->Since();
  }
  void After(const std::string& what, double seconds = 0.3) {
    StepSeconds(seconds);
    Note(what);
  }
  // Leaves the finger down at from + step * steps; the caller has to lift it.
  void Drag(Vec2 from, Vec2 step, int steps = 8) {
    Press(from);
    for (int i = 1; i <= steps; i++) Move(from + step * static_cast<float>(i));
  }
  // Notes three moments: the finger still down, 0.1 s after it lifts, and 4 s later. Eight steps
  // of (-15, 20) from (270, 1660) let it lift at (150, 1820).
  void Swipe(const std::string& what, Vec2 from, Vec2 step, int steps = 8) {
    Drag(from, step, steps);
    Note(what);
    Release(from + step * static_cast<float>(steps));
    After("… let go", 0.1);
    After("… at rest", 4);
  }

  SceneObject* screen;
  std::optional<Changes> changes;
  std::string text, heard;
  std::optional<float> scrolled;  // the last scroll position
};

TEST_F(SessionTest, EveryTouchChangesWhatItDidBefore) {
  // The middles of the controls, 540 + x and 960 + y of their "at": the button at [270, 100] is
  // touched at (810, 1060).
  const Vec2 button(810, 1060), scroll(270, 1660), strip(810, 1660), shelf(270, 1160), slider(810, 1360),
      field(810, 1210);
  Press(button), After("a button is held");
  Move({810, 1500}), After("… the finger slides off");
  Move(button), After("… and back");
  Release(button), After("… and lifts");
  Press(button, 1), Press(button, 2), Release(button, 1), After("of two fingers one lifts");
  Release(button, 2), After("… and the other");
  // The finger stays down while the button is hidden and lifts once it is back, which shows
  // whether the old press still counts.
  Press(button), Of<Button>("button").Object().SetActive(false), After("hidden while it is held");
  Of<Button>("button").Object().SetActive(true), Release(button), After("… and shown again");
  Of<Button>("button").isInteractable = false, Tap(button), After("one that is off is tapped");

  Swipe("a page is dragged", scroll, {-15, 20});
  Swipe("… beyond its end", scroll, {25, -40});
  Drag(scroll, {0, 40}, 4), Release(scroll), Step(3), Press(scroll), After("… flies and is caught");
  Release(scroll), After("… and let go", 2);
  auto& page = Of<ScrollView>("scroll");
  page.SetNormalizedPosition({0.3f, 0.6f}), After("… moved by code");
  page.SetNormalizedPosition(page.GetScrollToCenter(Of<Rect>("row"))), After("… to a row");
  // In a view of 400 by 400 this leaves 100 and 200 to scroll, where 700 by 1500 left 300 and
  // 1100, so the old position may lie beyond the new end.
  page.content->SetSize({500, 600}), After("… gets shorter");
  page.horizontal = false;
  Swipe("… and may go only down", scroll, {-30, 5});
  Drag(scroll, {0, 20}), page.Object().SetActive(false), Step(), page.Object().SetActive(true);
  After("… hidden under the finger", 2), Release(scroll);

  auto& cells = Of<RecyclingList>("strip");
  // Twelve cells of 150 with 10 between them are 1910 long, of which the strip shows 400.
  const auto fill = [&cells](int count) { cells.Fill<Rect>("cell", count, [](Rect&, int) {}); };
  fill(12), After("a strip is filled");
  Swipe("… a little way", strip, {-8, 0});
  Swipe("… a long way", strip, {-60, 0});
  Swipe("… beyond its end", strip, {60, 0});
  cells.GlideTo(4), After("… glides", 0.1);
  cells.Get<Rect>()->SetSize({500, 300}), After("… while it gets longer", 0.1), After("… at rest", 2);
  cells.JumpTo(7, 0.5f, 0.5f), After("… jumps");
  Drag(strip, {-20, 0}), fill(0), After("emptied under the finger", 1), Release(strip);

  auto& rows = Of<RecyclingList>("shelf");
  static const char kThings[] = "abcdefghij";
  std::string order = "abcdefghi";
  const auto arrange = [&] {
    // The last callback tells which thing a row shows, by the address of its letter in kThings:
    // 'i' is &kThings[8] wherever it stands in order. The array is static, so the address is the
    // same in the next call and a thing can be known again at another index.
    rows.Fill<Rect>(
        "cell", static_cast<int>(order.size()), [](Rect&, int) {},
        [&order](int index) { return &kThings[order[static_cast<size_t>(index)] - 'a']; });
  };
  arrange(), After("a shelf is filled");
  Swipe("… and dragged", shelf, {0, 20});
  // Against the order before, i goes from last to first, a and b change places, e is gone and j is
  // new.
  order = "ibacdfghj", arrange(), After("… and ordered anew", 0.1), After("… at rest", 1);
  rows.JumpTo(7), After("… moved by code");
  order = "ab", arrange(), After("… and almost emptied", 1);

  Drag(slider, {10, 0}), Note("a slider is dragged");
  // The slider reaches from x = 610 to 1010, so the finger is 60 past its end.
  Move({1070, 1360}), Release({1070, 1360}), After("… beyond its end");
  Of<Slider>("slider").SetValue(3), After("… set below its least");
  Of<Slider>("slider").isInteractable = false, Tap(slider), After("… tapped while it is off");

  Tap(field), After("a field gets the keys", 0.2);
  // Six letters are typed where the field's "most" is 5, the last three with the caret before the
  // é. That é is two bytes in UTF-8, so letters and bytes differ in number.
  InputField::Type("abé"), InputField::Press(InputField::Key::Left), InputField::Type("xyz"), After("… and letters");
  After("… and its caret blinks", 0.6);
  Tap({540, 100}), After("… and loses the keys");
  Of<InputField>("field").SetValue(""), After("… and its text");

  auto& chest = Of<Timelines>("chest");
  chest.Play("wait"), After("a chest waits", 0.5);
  chest.Play("open"), After("… opens", 0.25);
  // "open" lasts 0.4 s and is hidden after 0.25, before the lid goes at 0.3; "finishes" has to
  // carry out the rest.
  chest.Object().SetActive(false), After("… is hidden", 0.05), chest.Object().SetActive(true), After("… and open");

  auto& sum = Of<Counter>("sum");
  sum.CountTo(1000), After("a sum counts", 0.1), After("… to its end", 1);
  sum.value = 50, After("… is another one", 0.1);
  sum.from = 10, sum.Object().SetActive(false), sum.Object().SetActive(true), After("… counts when it is shown", 0.1);
  sum.Show(7), After("… is there at once", 0.1);

  // Comes last, because another shape of the window can move the controls away from the points
  // above.
  Screen::SetWindowSize(540, 1200), After("the window gets longer");
  ExpectGolden("session", text, 0.03);
}
