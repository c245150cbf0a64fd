/*
 * Checks how a recycling list makes, places, reuses and moves its cells, by finger, by call and
 * when its data or size change. Numbers supplies rows that show their own index and counts how
 * often it is asked; the fixture joins it to a list and writes the scroll events into one string,
 * so that a test can compare their order. Most tests change the source, reload, let frames pass
 * and then read the rows from top to bottom. The last one writes the layout of six kinds of list
 * into a text and compares it with a stored one.
 */
#include <glm/glm.hpp>
#include <set>

#include "Golden.h"
#include "KitGame.h"
#include "engine/ui/Group.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/Text.h"
#include "engine/world/Screen.h"

namespace engine {
namespace {

// Shows its number in each cell.
struct Numbers : Component, ListSource {
  int count = 1000, filled = 0;
  float size = 150;
  std::shared_ptr<const Template> cell = Assets::Load<Template>("kit/row");

  int GetNumberOfCells(RecyclingList&) override { return count; }
  float GetCellViewSize(RecyclingList&, int) override { return size; }
  SceneObject* GetCellView(RecyclingList& list, int dataIndex, int) override {
    // Counts fillings, not cells: a reused cell counts again, which lets the tests tell reuse from
    // needless work.
    filled++;
    SceneObject* view = list.TakeCell(cell->Prototype());
    view->FindDescendant("text")->Get<Text>()->SetText(std::to_string(dataIndex));
    return view;
  }
};

class RecyclingListTest : public KitGame {
 protected:
  RecyclingListTest() {
    list->SetSource(source);
    list->onScrolling.Add(list, [this](bool begins) { trace += begins ? "begins " : "ends"; });
    list->onScrolled.Add(list, [this](float) {
      // Moves in a row are noted once, so the trace doesn't depend on how many frames a scroll
      // takes.
      if (!trace.ends_with("moves ")) trace += "moves ";
    });
    list->onSnapped.Add(list, [this](int index, SceneObject* view, bool isFirst) {
      EXPECT_EQ(view, list->ViewOf(index));
      trace += (isFirst ? "first" : "snaps") + std::to_string(index) + " ";
    });
  }
  std::string Shown() const {
    // Sorted by height with the greatest first, since y grows upwards. Child order plays no part
    // here, so another test can compare it with this result.
    std::map<float, std::string, std::greater<>> byHeight;
    for (const Text* text : list->content->Object().GetAllInChildren<Text>()) {
      if (text->Object().Name() == "text") byHeight[text->Object().Position().y] = text->text;
    }
    std::string all;
    for (const auto& [height, text] : byHeight) all += text + " ";
    return all;
  }
  void Swipe(Vec2 from, Vec2 step, int steps) {
    Press(from);
    for (int i = 1; i <= steps; i++) Move(from + step * static_cast<float>(i));
    // Lets go at the place of the last move, so the release itself adds no distance.
    Release(from + step * static_cast<float>(steps));
  }
  RecyclingList* list = Make<RecyclingList>("kit/list");
  Numbers* source = canvas->Add<Numbers>();
  std::string trace;
};

TEST_F(RecyclingListTest, OnlyVisibleCellsExist) {
  list->Reload();
  Step();
  // A row and its gap take 164, and the view is 900 high: row 5 begins at 820 and is seen, row 6
  // would begin at 984.
  EXPECT_EQ(Shown(), "0 1 2 3 4 5 ");
  EXPECT_EQ(list->ViewOf(5)->Get<Rect>()->Size(), Vec2(900, 150));
  EXPECT_EQ(list->LastVisible(), 5);
  std::set<SceneObject*> made;
  for (int i = 0; i < 300; i++) {
    list->SetPosition(static_cast<float>(i) * 100);
    for (SceneObject* each : list->content->Object().Children()) made.insert(each);
  }
  EXPECT_LE(made.size(), 8u);
  // The last place is 29900, where the view ends at 30800 in row 187. That makes 188 rows to fill,
  // while filling six at each of the 300 places would make 1800.
  EXPECT_LT(source->filled, 250);  // each index is filled only once
  list->JumpTo(999);               // goes to the last row, as far as the list can
  // The last row ends at the lower edge: 163836 + 150 - 900 is 163086, which lies in row 994, so
  // that one is the first in sight.
  EXPECT_EQ(list->Position(), 999 * 164 + 150 - 900);
  EXPECT_EQ(Shown(), "994 995 996 997 998 999 ");
  EXPECT_EQ(list->CellAt(1e9f), 999);
  // The gap after a cell counts as part of it, here from 150 to 164. Places past the end give the
  // last cell.
  EXPECT_EQ(list->CellAt(163.9f), 0);
  EXPECT_EQ(list->CellAt(164), 1);  // where the second cell begins
  EXPECT_EQ(list->ViewOf(3), nullptr);

  source->count = 3;  // fewer than before, and the place can't be kept
  list->Reload(true);
  Step();
  EXPECT_EQ(Shown(), "0 1 2 ");
  source->count = 0;
  list->Reload();
  Step();
  EXPECT_EQ(Shown(), "");
  EXPECT_EQ(list->LastVisible(), -1);
}

// Rows that change places run there, even beyond the view; the others keep their cells.
TEST_F(RecyclingListTest, WhatHasChangedPlacesRunsThere) {
  static const std::string kThings = "abcdefghijklmnopqrst";
  std::string order = kThings;
  const auto fill = [&] {
    // The address of the letter in kThings tells the list which thing a row shows. It has to stay
    // the same from one filling to the next, so it points into the fixed string and not into
    // order, which changes.
    const auto thing = [&order](int index) { return &kThings[kThings.find(order[static_cast<size_t>(index)])]; };
    list->Fill<Rect>("kit/row", static_cast<int>(order.size()), [](Rect&, int) {}, thing);
  };
  const auto height = [this](int index) { return list->ViewOf(index)->Position().y; };
  fill();
  Step();
  const float first = height(0), second = height(1), third = height(2);
  SceneObject* const b = list->ViewOf(1);
  order = "bca" + order.substr(3);
  fill();
  EXPECT_EQ(list->ViewOf(0), b);
  // Right after the filling each row still stands where its thing was: b moves from index 1 to 0
  // and starts at the second height, a moves from 0 to 2 and starts at the first.
  EXPECT_NEAR(height(0), second, 0.1f);
  EXPECT_NEAR(height(2), first, 0.1f);
  StepSeconds(0.1);
  // On its way after a tenth of a second, clear of both ends by more than 5.
  EXPECT_GT(height(0), second + 5);
  EXPECT_LT(height(0), first - 5);
  StepSeconds(0.5);
  EXPECT_NEAR(height(0), first, 0.1f);
  EXPECT_NEAR(height(2), third, 0.1f);

  order = std::string(order.rbegin(), order.rend());  // turned round: every row in sight leaves it
  fill();
  // b is now the last of 20 and has no place in sight, but its cell stays until it has run out of
  // the view. The new first row, t, comes from below.
  EXPECT_NEAR(b->Position().y, first, 0.1f);
  EXPECT_LT(height(0), third);
  StepSeconds(0.5);
  EXPECT_FALSE(b->IsActive());
  EXPECT_NEAR(height(0), first, 0.1f);
}

// Later rows lie on top: a badge may reach into the row below it.
TEST_F(RecyclingListTest, RowsLieOnEachOtherInTheirOrder) {
  list->Reload();
  // Goes forwards and backwards so that cells are taken at both ends. From 5000 to 4700, for
  // example, rows 28 and 29 appear and have to come before row 30 among the children, though they
  // were filled after it.
  for (const float place : {0.0f, 5000.0f, 4700.0f, 4100.0f, 4500.0f}) {
    list->SetPosition(place);
    std::string order;
    for (const SceneObject* view : list->content->Object().Children()) {
      // Cells kept for reuse are switched off and have no place in the order.
      if (view->IsActive()) order += view->FindDescendant("text")->Get<Text>()->text + " ";
    }
    EXPECT_EQ(order, Shown()) << place;
  }
}

TEST_F(RecyclingListTest, TellsWhereARowIsOnAnyScreen) {
  list->columns = 1;  // as wide as its rows are
  list->Fill<Rect>("kit/row", 100, [](Rect&, int) {});
  for (const float scale : {1.0f, 0.5f}) {
    // At 0.5 the canvas has twice as many units as the screen has pixels, so a place that isn't
    // converted to the world would miss by far.
    canvas->Get<Canvas>()->reference = Screen::Size() / scale;
    Step();
    for (const int row : {0, 3}) {
      const Rect& rect = *list->ViewOf(row)->Get<Rect>();
      // WorldPlaceOf gives the middle of the row, so it is compared with the middle of the
      // rectangle, not with the object's own position.
      EXPECT_LT(
          glm::distance(list->WorldPlaceOf(row), rect.Object().ToWorld(Vec3((rect.Low() + rect.High()) / 2.0f, 0))), 1);
    }
  }
}

TEST_F(RecyclingListTest, RowsAreAsWideAsTheListIsNow) {
  list->Reload();
  Step();
  list->Get<Rect>()->SetWidth(700);
  // No Reload here: the list has to notice its new width by itself.
  Step(2);
  EXPECT_EQ(list->ViewOf(0)->Get<Rect>()->Size(), Vec2(700, 150));
}

TEST_F(RecyclingListTest, AStripHasRoomAboveAndBelow) {
  list->horizontal = true;
  list->margins.top = 40;
  list->margins.bottom = 10;
  list->Reload();
  Step();
  const Rect::Box box = list->ViewOf(0)->Get<Rect>()->BoxIn(*list->Get<Rect>());
  // Across its direction a cell fills what the margins leave: 900 - 40 - 10 is 850.
  EXPECT_EQ(list->Get<Rect>()->High().y - box.high.y, 40);
  EXPECT_EQ(box.low.y - list->Get<Rect>()->Low().y, 10);
}

TEST_F(RecyclingListTest, IsAsHighAsItsCellsUntilItScrolls) {
  list->Object().Add<FitToContent>()->greatestHeight = 700;
  // Two rows are 2 * 150 + 14, three are 3 * 150 + 28, and a hundred stop at the limit of 700. The
  // order also makes the list shrink again after it was at the limit, down to nothing.
  for (const auto& [count, height] : {std::pair{2, 314.0f}, {100, 700}, {3, 478}, {0, 0}}) {
    source->count = count;
    list->Reload();
    Step(3);
    EXPECT_EQ(list->Get<Rect>()->Size().y, height) << count;
    if (count == 3) EXPECT_EQ(Shown(), "0 1 2 ");
  }
}

TEST_F(RecyclingListTest, FollowsTheFingerAndSpringsBack) {
  list->Reload();
  Step();
  Swipe({540, 800}, {0, 20}, 10);
  // The finger goes up by 200, and the list may lag behind it a little. More than 200 further on
  // can only come from the glide after the release.
  EXPECT_GT(list->Position(), 150);
  StepSeconds(4);
  EXPECT_EQ(trace, "begins moves ends");
  EXPECT_GT(list->Position(), 200);  // the list went on after the release
  list->JumpTo(0);
  Swipe({540, 800}, {0, -20}, 10);
  // Pulled past its start the list goes below 0 while it is held; only after the release does it
  // return to exactly 0.
  EXPECT_LT(list->Position(), -50);
  StepSeconds(3);
  EXPECT_EQ(list->Position(), 0);
}

TEST_F(RecyclingListTest, AFingerOrItsEndStopsIt) {
  list->Reload();
  Step();
  Swipe({540, 800}, {0, 40}, 5);
  Step(2);
  const float place = list->Position();
  // Pressed while the list still glides: the touch alone has to hold it, without a move.
  Press({540, 900});
  Step(5);
  EXPECT_NEAR(list->Position(), place, 1);
  Release({540, 900});
  Step(2);
  EXPECT_TRUE(trace.ends_with("ends"));
  // A list that is switched off under the finger rests when it is back.
  list->JumpTo(0);
  Press({540, 900});
  Move({540, 850});
  Move({540, 700});
  EXPECT_LT(list->Position(), -30);
  // No release is sent after this press, so switching off has to end the drag, or the list would
  // stay pulled out and "ends" would never come.
  list->Object().SetActive(false);
  Step();
  list->Object().SetActive(true);
  StepSeconds(3);
  EXPECT_EQ(list->Position(), 0);
  EXPECT_TRUE(trace.ends_with("ends"));
}

TEST_F(RecyclingListTest, SnapsToTheMiddleAlsoWhereItStood) {
  list->horizontal = list->snaps = true;
  list->spacing = 0;
  source->size = 600;
  source->count = 3;
  list->Reload();
  EXPECT_EQ(trace, "first0 ");
  // The middle of cell i is at 600 * i + 300, and half the view is 450. Cell 0 thus stands at
  // -150, and a place below 0 is a resting place here.
  EXPECT_EQ(list->Position(), 300 - 450);  // the first cell stands in the middle too
  Step();
  const float first = list->Position();
  // The ways are 30, 120 and 480 long. From cell 0, 120 brings the middle of the view only to 420,
  // still within that cell, so the snap to cell 1 shows that the speed counts too. Each swipe
  // starts where the one before it came to rest.
  for (const auto& [way, snap] : {std::pair{-5.0f, "snaps0 "}, {-20.0f, "snaps1 "}, {-80.0f, "snaps2 "}}) {
    trace.clear();
    Swipe({700, 960}, {way, 0}, 6);
    StepSeconds(3);
    EXPECT_EQ(trace, "begins moves " + std::string(snap) + "ends");
  }
  EXPECT_EQ(list->Position() - first, 1200);
  list->JumpTo(1, 0.5f, 0.5f);
  EXPECT_EQ(list->ViewOf(1)->Position().x, 540);
  list->GlideTo(2);
  // Goal tells the target at once, while the list is still on its way.
  EXPECT_EQ(list->Goal(), 2);  // the next tap on an arrow starts from here

  StepSeconds(3);
  Press({540, 960});
  // Drags back by at most 200 from the middle of cell 2, so the middle of the view stays at 1300
  // or more, within that cell's 1200 to 1800. That is why the list returns to cell 2 below.
  for (int i = 1; i <= 10; i++) Move({540 + 20 * static_cast<float>(i), 960});
  const float held = list->Position();
  list->GlideTo(0);  // a held list doesn't glide away from the finger
  Step(10);
  EXPECT_EQ(list->Position(), held);
  // Ends the drag without a release; the list then has to find a cell's middle by itself.
  list->Object().SetActive(false);
  list->Object().SetActive(true);
  StepSeconds(3);
  EXPECT_EQ(list->Position() - first, 1200);  // in no cell's middle before
  trace.clear();
  // The middle of the view shifts with the width, so listeners hear of a move though nobody
  // scrolled: there is no "begins", "snaps" or "ends".
  list->Get<Rect>()->SetWidth(700);
  Step(2);
  EXPECT_EQ(trace, "moves ") << "who shows how near each cell is to the middle has to look again";
}

TEST_F(RecyclingListTest, ComesToRestWhenEmptiedInFlight) {
  list->Reload();
  Step();
  Swipe({540, 800}, {0, 40}, 5);
  // With no cells left there is nothing to glide over, yet who heard "begins" still has to hear
  // "ends".
  source->count = 0;
  list->Reload();
  StepSeconds(3);
  EXPECT_TRUE(trace.ends_with("ends")) << trace;
}

TEST_F(RecyclingListTest, ReplacesACellThatIsGone) {
  list->Reload();
  Step();
  // Destroyed behind the list's back. The next SetPosition has to notice this and fill row 2
  // again, not use the dead object.
  list->ViewOf(2)->Destroy();
  Step();
  EXPECT_NO_THROW(list->SetPosition(10));
  EXPECT_EQ(Shown(), "0 1 2 3 4 5 ");
}

// A list in a window only has cells for its visible rows.
TEST_F(RecyclingListTest, InAWindowItHasTheCellsThatAreSeenThere) {
  for (const bool horizontal : {false, true}) {
    Rect* window = SceneObject::Make("window", canvas)->Add<Rect>();
    window->sizeDelta = {200, 400};
    WriteAsset("cell.json", R"({ "size": [50, 50] })");
    WriteAsset(
        "strip.json",
        R"({ "size": [100, 100], "RecyclingList": {}, "children": [ { "name": "content", "anchor": "top-left", "size": [0, 0] } ] })");
    auto& strip = *Assets::Load<Template>("strip")->Make<RecyclingList>(&window->Object());
    strip.window = window;
    strip.horizontal = horizontal;
    strip.Fill<Rect>("cell", 40, [](Rect&, int) {});
    // The strip is as large as all 40 cells together, so by its own size it would show every one;
    // only the window limits them.
    strip.Get<Rect>()->SetSize(strip.ContentSize());
    const auto seen = [&strip] {
      Step(2);
      std::string all;
      for (int i = 0; i < 40; i++) all += strip.ViewOf(i) ? fmt::format("{} ", i) : "";
      return all;
    };
    // The strip is 2000 long and centred in the window. Of this the window shows 900 to 1100
    // across, cells 18 to 21, or 800 to 1200 down, cells 16 to 23.
    EXPECT_EQ(seen(), horizontal ? "18 19 20 21 " : "16 17 18 19 20 21 22 23 ");
    // 500 is ten cells. Later cells come into view when the strip goes left or up, hence the
    // different signs.
    strip.Get<Rect>()->SetAnchoredPosition(horizontal ? Vec2(-500, 0) : Vec2(0, 500));
    EXPECT_EQ(seen(), horizontal ? "28 29 30 31 " : "26 27 28 29 30 31 32 33 ");
    window->Object().Destroy();
    Step();
  }
}

TEST_F(RecyclingListTest, NewValuesAreSeenAtOnce) {
  list->Reload();
  Step();
  const int before = source->filled;
  list->Refresh();
  // Row 0 is in sight, so LastVisible() + 1 is the number of visible rows, here 6.
  EXPECT_EQ(source->filled, before + list->LastVisible() + 1) << "each row that is seen, and no other";
}

// An end is soft where the list goes on.
TEST_F(RecyclingListTest, ItsEdgesTellWhereThereIsMore) {
  Mask* mask = list->Get<Mask>();
  if (!mask) mask = list->Object().Add<Mask>();
  mask->soft = 50;
  list->Reload();
  Step();
  const auto edges = [mask] { return std::pair(mask->SoftHigh().y, mask->SoftLow().y); };  // upper, lower
  // At the start nothing lies above, so the upper edge is hard; at the end the same holds for the
  // lower one.
  EXPECT_EQ(edges(), std::pair(0.0f, 50.0f));
  list->SetPosition(5000);
  EXPECT_EQ(edges(), std::pair(50.0f, 50.0f));
  list->JumpTo(999);
  EXPECT_EQ(edges(), std::pair(50.0f, 0.0f));
}

// Each kind of list, moved in each way: where it stands, which cells are there, and where in it each of them lies, from
// its upper left corner, with its size.
TEST_F(RecyclingListTest, EachKindPutsItsCellsWhereItDid) {
  struct Uneven : Component, ListSource {
    int count = 12;
    SceneObject* cell = nullptr;
    int GetNumberOfCells(RecyclingList&) override { return count; }
    // Sizes of 60, 85 and 110 in turn, so a place worked out from one size for all cells would be
    // wrong.
    float GetCellViewSize(RecyclingList&, int index) override { return 60 + 25 * static_cast<float>(index % 3); }
    SceneObject* GetCellView(RecyclingList& list, int index, int) override {
      SceneObject& view = *list.TakeCell(*cell);
      // The name carries the index into the text, which shows whether ViewOf gives the cell that
      // was filled for that index.
      view.SetName(std::to_string(index));
      return &view;
    }
  };
  std::string text;
  for (const char* const kind :
       {R"("spacing": 10, "margins": { "left": 5, "right": 15, "top": 20, "bottom": 40 })",
        R"("horizontal": true, "spacing": 10, "margins": { "left": 5, "right": 15, "top": 20, "bottom": 40 })",
        R"("columns": 3, "spacing": 10, "margins": { "left": 5, "right": 15, "top": 20, "bottom": 40 })",
        R"("horizontal": true, "columns": 2, "spacing": 10, "margins": { "left": 5, "bottom": 40 })",
        R"("snaps": true, "spacing": 10)", R"("snaps": true, "horizontal": true, "cellPoint": 0, "viewPoint": 0.2)"}) {
    WriteAsset("strip.json",
               fmt::format(R"({{ "size": [330, 300], "at": [100, 50], "Image": {{}}, "Mask": {{ "soft": 30 }},
        "RecyclingList": {{ {} }}, "children": [ {{ "name": "content", "anchor": "top-left", "size": [0, 0] }} ] }})",
                           kind));
    // strip.json keeps its name while its content changes with each kind, so templates loaded
    // earlier have to go before Make.
    Assets::LetTemplatesGo();
    auto& strip = *Make<RecyclingList>("strip");
    auto& cells = *strip.Object().Add<Uneven>();
    cells.cell = SceneObject::Make("cell", canvas);
    cells.cell->Add<Rect>()->sizeDelta = {80, 70};
    // Only a pattern to take cells from, so it is switched off and not seen itself.
    cells.cell->SetActive(false);
    strip.SetSource(&cells);
    std::string snapped;
    strip.onSnapped.Add(&strip, [&](int index, SceneObject*, bool) { snapped += fmt::format(" snapped {}", index); });
    text += std::string(kind) + "\n";
    const auto after = [&](const char* what) {
      // Lets the frame settle places and soft edges before they are read.
      Step();
      const Rect& own = *strip.Get<Rect>();
      const Mask& mask = *strip.Get<Mask>();
      text += fmt::format("  {}: at {:.1f} of {:.0f} {:.0f} soft {:.0f} {:.0f} {:.0f} {:.0f}{}", what, strip.Position(),
                          strip.ContentSize().x, strip.ContentSize().y, mask.SoftLow().x, mask.SoftLow().y,
                          mask.SoftHigh().x, mask.SoftHigh().y, std::exchange(snapped, ""));
      // Cells out of sight have no view and are left out, so the text also records which cells
      // exist. Distances are measured from the upper left corner, with y turned to grow downwards.
      for (int i = 0; i < cells.count; i++) {
        const SceneObject* view = strip.ViewOf(i);
        if (!view) continue;
        const Rect::Box box = view->Get<Rect>()->BoxIn(own);
        text += fmt::format(" ; {} at {:.1f} {:.1f} size {:.0f} {:.0f}", view->Name(), box.low.x - own.Low().x,
                            own.High().y - box.high.y, box.high.x - box.low.x, box.high.y - box.low.y);
      }
      text += "\n";
    };
    Step();
    strip.Reload(), after("filled");
    strip.SetPosition(130), after("moved");
    strip.JumpTo(5), after("with the fifth before the others");
    strip.JumpTo(6, 0.5f, 0.5f), after("with the sixth in the middle");
    // 99 is past the last index, 11, and has to lead to the end of the list.
    strip.JumpTo(99, 1, 1), after("at its end");
    strip.Get<Rect>()->SetSize({280, 420}), after("in another size");
    cells.count = 7, strip.Reload(true), after("with fewer cells");
    // Only lists that snap are tried with a glide. The first look is taken in mid-flight, so the
    // text depends on exactly five steps.
    if (strip.snaps)
      strip.GlideTo(1), Step(5), after("on its way to the first"), StepSeconds(2), after("which it has reached");
    cells.count = 1, strip.Reload(), after("with one");
    text += "  there is at";
    // No Step follows: CellAt and LastVisible have to be right straight after Reload. The places
    // include one before the start and one far past the end.
    cells.count = 12, strip.Reload();
    for (const float place : {-10.0f, 0.0f, 90.0f, 200.0f, 9999.0f})
      text += fmt::format(" {:.0f}: {}", place, strip.CellAt(place));
    text += fmt::format(" , seen last: {}\n", strip.LastVisible());
    // The strip goes while snapped, which its handler refers to, still exists; the next kind then
    // starts without it.
    strip.Object().Destroy();
    Step();
  }
  ExpectGolden("lists", text, 0.11);
}

}  // namespace
}  // namespace engine
