#include <gtest/gtest.h>

#include <glm/glm.hpp>

#include "CanvasGame.h"
#include "Golden.h"
#include "engine/content/Assets.h"
#include "engine/content/Template.h"
#include "engine/core/Random.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Text.h"

namespace engine {
namespace {

class LayoutTest : public CanvasGame {
 protected:
  static std::vector<Rect*> Boxes(SceneObject* parent, int count) {
    std::vector<Rect*> boxes;
    for (int i = 0; i < count; i++) boxes.push_back(Box(parent, {0, 0}, {100, 50}));
    return boxes;
  }
  // A tile with a box at its upper right corner.
  Rect* MakeTile() {
    Rect* tile = Box(nullptr, {0, 0}, {80, 60});
    tile->SetAnchors({1, 1}, {1, 1});
    tile->pivot = {1, 1};
    return tile;
  }
};

// As pools do: copied, then moved, all before the first layout.
TEST_F(LayoutTest, AFreshCopyStandsWhereItWasPut) {
  Rect* tile = MakeTile();
  Rect* panel = Box(canvas, {100, 100}, {400, 400});
  Step();
  // The last place is the one that the parent has already.
  for (const Vec2 place : {Vec2(300, 400), Vec2(1080, 1920), Vec2(640, 1060)}) {
    SceneObject* moved = tile->Object().Copy(&panel->Object());
    moved->SetPosition(Vec3(place, 0));
    SceneObject* placed = tile->Object().Copy(Vec3(place, 0), Quat(1, 0, 0, 0), &panel->Object());
    Step(2);
    EXPECT_EQ(Vec2(moved->Position()), place);
    EXPECT_EQ(Vec2(placed->Position()), place);
  }
  Rect* usual = tile->Object().Copy(&panel->Object())->Get<Rect>();
  Step();
  EXPECT_EQ(PlaceOf(usual), Vec2(640 + 200, 1060 + 200));
}

TEST_F(LayoutTest, ANewParentLeavesPlaceAndSize) {
  Rect* panel = Box(canvas, {-100, 300}, {600, 200});
  for (const bool isHidden : {false, true}) {
    Rect* corner = Box(&panel->Object(), {-10, -10}, {80, 60});
    corner->SetAnchors({1, 1}, {1, 1});
    Rect* filling = Box(&panel->Object(), {0, 0}, {0, 0});
    filling->SetAnchors({0, 0}, {1, 1});
    Step();
    const Vec2 cornerPlace = PlaceOf(corner), fillingPlace = PlaceOf(filling);
    Rect* fresh = Box(MakeCanvas(3), {200, 0}, {300, 900});  // a box that isn't laid out yet
    fresh->Object().SetActive(!isHidden);
    corner->Object().SetParent(&fresh->Object());
    filling->Object().SetParent(&fresh->Object());
    for (int i = 0; i < 2; i++) {
      EXPECT_EQ(PlaceOf(corner), cornerPlace);
      EXPECT_EQ(PlaceOf(filling), fillingPlace);
      EXPECT_EQ(filling->Size(), Vec2(600, 200));
      fresh->Object().SetActive(true);
      Step();
    }
  }
  // A box whose middle is at the same place as the last one's.
  Rect* corner = Box(&panel->Object(), {-10, -10}, {80, 60});
  corner->SetAnchors({1, 1}, {1, 1});
  corner->Object().SetLocalPosition(corner->Object().LocalPosition() + Vec3(0, 0, 7));
  Step();
  const Vec3 place = corner->Object().Position();
  EXPECT_EQ(place.z, 7);
  corner->Object().SetParent(&Box(canvas, {-100, 300}, {300, 900})->Object());
  Step();
  EXPECT_EQ(corner->Object().Position(), place);
}

TEST_F(LayoutTest, ARectangleCanBeFoundInAnother) {
  Rect *panel = Box(canvas, {100, 0}, {600, 200}), *gem = Box(canvas, {0, 50}, {40, 20});
  Step();
  const Rect::Box box = gem->BoxIn(*panel);
  EXPECT_EQ(box.low, Vec2(-120, 40));
  EXPECT_EQ(box.high, Vec2(-80, 60));
  gem->Object().SetActive(false);
  EXPECT_TRUE(gem->BoxIn(*panel).isEmpty);
}

// Each place and size depends only on the last values set, not on how they were set.
TEST_F(LayoutTest, ARectangleStandsWhereTheLastWordPutIt) {
  struct Known {
    Rect* rect;
    int above = -1;  // index of the parent; -1: the canvas
    Vec2 low{0.5f}, high{0.5f}, at{0}, delta{100};
  };
  std::vector<Known> all;
  struct Area {
    Vec2 place, size, low;
  };
  const auto areaOf = [&all](auto& self, int index) -> Area {
    if (index < 0) return {{540, 960}, {1080, 1920}, {-540, -960}};
    const Known& known = all[static_cast<size_t>(index)];
    const Area above = self(self, known.above);
    const Vec2 size = above.size * (known.high - known.low) + known.delta, pivot = known.rect->pivot;
    return {above.place + above.low + above.size * glm::mix(known.low, known.high, pivot) + known.at, size,
            -pivot * size};
  };
  RandomGenerator chance(4);
  const auto any = [&chance](float from, float to) { return Vec2(chance.Range(from, to), chance.Range(from, to)); };
  for (int i = 0; i < 9; i++) {
    const int above = i < 3 ? -1 : i / 3 - 1;
    all.push_back(
        {Box(above < 0 ? canvas : &all[static_cast<size_t>(above)].rect->Object(), {0, 0}, {100, 100}), above});
    all.back().rect->pivot = any(0, 1);
  }
  Step();
  for (int change = 0; change < 400; change++) {
    const int index = chance.Range(0, 9), other = chance.Range(-1, 9);
    Known& known = all[static_cast<size_t>(index)];
    const auto put = [&](Vec2 place) {  // keeps the anchors and moves the place
      known.at = Vec2(0);
      known.at = place - areaOf(areaOf, index).place;
    };
    if (change % 2 == 0) {  // moves the object itself, which later changes must not undo
      const Vec2 place = any(0, 1000);
      known.rect->Object().SetPosition(Vec3(place, 0));
      put(place);
      if (change % 4 == 0) EXPECT_LT(glm::distance(known.rect->AnchoredPosition(), known.at), 0.1f);
    }
    const Vec2 value = any(-300, 300);
    switch (chance.Range(0, 6)) {
      case 0:
        known.rect->SetAnchoredPosition(known.at = value);
        break;
      case 1:
        known.rect->SetShift(known.at = value);
        break;
      case 2:
        known.low = any(0, 0.5f), known.high = known.low + any(0, 0.5f);
        known.rect->SetAnchors(known.low, known.high);
        break;
      case 3: {
        const Vec2 before = areaOf(areaOf, index).size, size = any(10, 500);
        known.rect->SetSize(size);
        known.delta += size - before;
        break;
      }
      case 4: {
        SceneObject& above = other < 0 ? *canvas : all[static_cast<size_t>(other)].rect->Object();
        if (above.IsBelow(&known.rect->Object())) break;
        const Area before = areaOf(areaOf, index);
        known.rect->Object().SetParent(&above);
        known.above = other;
        known.delta += before.size - areaOf(areaOf, index).size;
        put(before.place);
        break;
      }
      default:
        break;
    }
    Step();
    for (int i = 0; i < 9; i++) {
      const Area wanted = areaOf(areaOf, i);
      const Rect& rect = *all[static_cast<size_t>(i)].rect;
      ASSERT_LT(glm::distance(PlaceOf(&rect), wanted.place), 0.5f) << i << " after change " << change;
      ASSERT_LT(glm::distance(rect.Size(), wanted.size), 0.5f) << i << " after change " << change;
    }
  }
}

// Rows that slide in stay in line, even if the list changes meanwhile.
TEST_F(LayoutTest, WhatARowHoldsCanBeMoved) {
  Rect* column = Box(canvas, {0, 0}, {300, 600});
  column->Object().Add<Column>()->spacing = 10;
  const std::vector<Rect*> boxes = Boxes(&column->Object(), 3);
  boxes[2]->SetShift({400, 0});
  MoveAnchored(boxes[2], {0, 0}, 0.4f);  // begins before the first layout
  Step();
  const float left = 540 - 150 + 50, top = 960 + 300 - 25;
  EXPECT_GT(PlaceOf(boxes[2]).x, left + 300);
  EXPECT_EQ(PlaceOf(boxes[2]).y, top - 120);
  StepSeconds(0.1);
  boxes[1]->SetHeight(90);
  StepSeconds(0.5);
  EXPECT_EQ(PlaceOf(boxes[2]), Vec2(left, top - 160));

  MoveAnchored(boxes[0], {60, 0}, 0.1f);
  StepSeconds(0.3);
  EXPECT_EQ(PlaceOf(boxes[0]), Vec2(left + 60, top));
  boxes[1]->Object().SetPosition({500, 500, 0});
  Step(2);
  EXPECT_EQ(PlaceOf(boxes[1]), Vec2(500, 500));
  boxes[1]->SetShift({0, 0});
  EXPECT_EQ(PlaceOf(boxes[1]), Vec2(left, top - 80));

  // A child that joins the row takes its place, whatever moved it before.
  Rect* other = Box(canvas, {0, 600}, {300, 300});
  other->Object().Add<Row>();
  boxes[0]->Object().SetParent(&other->Object());
  Step();
  EXPECT_EQ(PlaceOf(boxes[0]), Vec2(left, 960 + 600 + 150 - 25));
}

TEST_F(LayoutTest, WhoComesBackStandsAtHome) {
  Rect* row = Box(canvas, {0, 0}, {500, 100});
  row->Object().Add<Row>();
  Rect* box = Boxes(&row->Object(), 3)[2];
  Step();
  const Vec2 home = PlaceOf(box);
  // The box goes back to a pool and out again within one frame.
  box->Object().SetParent(canvas);
  box->Object().SetPosition({3, 3, 0});
  box->Object().SetParent(&row->Object());
  box->Object().SetPosition({9, 9, 0});  // as pools do for everybody
  Step();
  EXPECT_EQ(PlaceOf(box), home);

  auto* item = box->Object().Add<LayoutItem>();
  item->isLeftOut = true;
  Step();
  box->Object().SetPosition({77, 77, 0});
  Step();
  EXPECT_EQ(PlaceOf(box), Vec2(77, 77));
  item->isLeftOut = false;
  Step();
  EXPECT_EQ(PlaceOf(box), home);
}

TEST_F(LayoutTest, ColumnsWithWrappedTextsAreRightAtOnce) {
  const auto column = [](SceneObject* parent) {
    Rect* rect = Box(parent, {0, 0}, {400, 10});
    rect->Object().Add<Column>()->fillsWidth = true;
    rect->Object().Add<FitToContent>();
    return rect;
  };
  Rect* outer = column(canvas);
  for (int i = 0; i < 4; i++) {
    Rect* text = Box(&column(&outer->Object())->Object(), {0, 0}, {20, 10});
    text->Object().Add<FitToContent>();
    text->Object().Add<Text>()->text = "several words that need more than one line to be read";
  }
  LayoutNow(*outer);
  const float height = outer->Size().y;
  EXPECT_GT(height, 4 * 2 * 40);
  EXPECT_LT(height, 4 * 5 * 50);
  Step(3);
  EXPECT_EQ(outer->Size().y, height);
}

TEST_F(LayoutTest, NobodyIsNarrowerThanHeMustBe) {
  for (const bool isRow : {true, false}) {
    Rect* line = Box(canvas, {0, 0}, {500, 500});
    isRow ? static_cast<void>(line->Object().Add<Row>()) : static_cast<void>(line->Object().Add<Column>());
    const std::vector<Rect*> boxes = Boxes(&line->Object(), 2);
    boxes[0]->SetWidth(50);
    boxes[0]->Object().Add<LayoutItem>()->smallestWidth = 120;
    Step();
    EXPECT_EQ(boxes[0]->Size().x, 120);
    EXPECT_EQ(PlaceOf(boxes[1]).x, 540 - 250 + (isRow ? 120 : 0) + 50);
  }
}

TEST_F(LayoutTest, WhoFillsTheRestTakesWhatTheOthersLeave) {
  for (const int axis : {0, 1}) {
    Rect* line = Box(canvas, {0, 0}, {500, 500});
    (axis == 0 ? static_cast<Line*>(line->Object().Add<Row>()) : line->Object().Add<Column>())->spacing = 10;
    const std::vector<Rect*> boxes = Boxes(&line->Object(), 3);
    const float size = boxes[0]->sizeDelta[axis];
    for (const int i : {0, 2}) boxes[static_cast<size_t>(i)]->Object().Add<LayoutItem>()->fillsRest = true;
    for (int i = 0; i < 2; i++) {
      Step();
      EXPECT_EQ(boxes[0]->Size()[axis], (480 - size) / 2);
      EXPECT_EQ(boxes[2]->Size()[axis], (480 - size) / 2);
      EXPECT_EQ(boxes[1]->Size()[axis], size);
    }
    boxes[1]->Object().SetActive(false);
    line->Object().Add<FitToContent>()->width = true;  // boxes have nothing to fill then
    Step(2);
    EXPECT_EQ(line->Size()[axis], 10);
  }
}

TEST_F(LayoutTest, ACanvasOfTheWorldGetsItsScaleBack) {
  SceneObject* boss = SceneObject::Make("boss");
  SceneObject* object = SceneObject::Make("bar", boss);
  object->SetLocalPosition({0, 2, -1});
  object->SetLocalScale(Vec3(0.01f));
  object->Add<Rect>()->sizeDelta = {200, 20};
  auto* bar = object->Add<Canvas>();  // for the screen, until told otherwise
  bar->space = CanvasSpace::World;
  Step();
  EXPECT_EQ(object->LocalScale(), Vec3(0.01f));
  EXPECT_EQ(object->LocalPosition(), Vec3(0, 2, -1));
  EXPECT_EQ(object->Get<Rect>()->Size(), Vec2(200, 20));

  bar->space = CanvasSpace::Screen;
  Step();
  EXPECT_EQ(object->Get<Rect>()->Size(), Vec2(1080, 1920));
  object->SetLocalScale(Vec3(3));
  bar->space = CanvasSpace::World;
  Step();
  EXPECT_EQ(object->LocalScale(), Vec3(3));
}

TEST_F(LayoutTest, WhatStandsInCellsIsRightAtOnce) {
  Rect* grid = Box(canvas, {0, 0}, {400, 400});
  grid->Object().Add<Grid>()->cellSize = {200, 300};
  Rect* tile = Box(&grid->Object(), {0, 0}, {100, 100});
  tile->Object().Add<Row>();  // of stars, at the tile's top
  Rect* star = Box(&tile->Object(), {0, 0}, {40, 40});
  Step();
  const Vec2 first = PlaceOf(star);
  EXPECT_EQ(first, Vec2(540 - 200 + 20, 960 + 200 - 20));
  Step();
  EXPECT_EQ(PlaceOf(star), first);
}

TEST_F(LayoutTest, WhatStretchesKeepsItsSizeInAFreshParent) {
  Rect* filling = Box(&Box(canvas, {0, 0}, {600, 200})->Object(), {0, 0}, {0, 0});
  filling->SetAnchors({0, 0}, {1, 1});
  Step();
  filling->Object().SetParent(&Box(canvas, {200, 0}, {300, 900})->Object());
  EXPECT_EQ(filling->Size(), Vec2(600, 200));
  Step();
  EXPECT_EQ(filling->Size(), Vec2(600, 200));
}

TEST_F(LayoutTest, WhoFillsAColumnIsNotNarrowerThanHeMustBe) {
  Rect* column = Box(canvas, {0, 0}, {100, 300});
  column->Object().Add<Column>()->fillsWidth = true;
  Rect* box = Boxes(&column->Object(), 1)[0];
  box->Object().Add<LayoutItem>()->smallestWidth = 120;
  Step();
  EXPECT_EQ(box->Size().x, 120);
}

TEST_F(LayoutTest, WhatStretchesOneWayKeepsItsSizeInTheOther) {
  for (const auto& [anchor, size] : {std::pair{"stretch-top", Vec2(1080, 40)}, {"left-stretch", {30, 1920}}}) {
    WriteAsset("strip.json", fmt::format(R"({{ "size": [30, 40], "anchor": "{}" }})", anchor));
    Assets::LetTemplatesGo();
    const SceneObject* strip = Assets::Load<Template>("strip")->Copy(canvas);
    Step();
    EXPECT_EQ(strip->Get<Rect>()->Size(), size) << anchor;
  }
}

// The size of a parent, and place and size of each box, from the upper left corner.
TEST_F(LayoutTest, EachWayToArrangeBoxesPutsThemWhereItDid) {
  std::vector<std::string> ways;
  for (const char* const line : {"Row", "Column"}) {
    for (const char* const settings :
         {"", R"(, "across": "Middle", "down": "End")", R"(, "across": "End", "down": "Middle")",
          R"(, "fillsWidth": true)", R"(, "fillsHeight": true, "across": "Middle")"}) {
      ways.push_back(fmt::format(R"("{}": {{ "spacing": 10{}, )", line, settings));
    }
  }
  for (const char* const settings :
       {"", R"(, "startsRight": true)", R"(, "startsBottom": true, "across": "Middle")",
        R"(, "fillsColumns": true, "down": "End")", R"(, "columns": 2, "alignsLastLine": true, "across": "Middle")",
        R"(, "rows": 3)", R"(, "rows": 2, "fillsColumns": true, "startsRight": true)"}) {
    ways.push_back(fmt::format(R"("Grid": {{ "cellSize": [80, 50], "spacing": [10, 20]{}, )", settings));
  }
  std::string text;
  for (const std::string& way : ways) {
    for (const char* const fit :
         {"", R"("FitToContent": { "width": true }, )", R"("FitToContent": { "greatestHeight": 99 }, )",
          R"("FitToContent": { "width": true }, "LayoutItem": { "smallestWidth": 333 }, )"}) {
      WriteAsset("shelf.json", fmt::format(R"({{ "size": [282, 290], {}
        "margins": {{ "left": 3, "right": 9, "top": 5, "bottom": 17 }} }}, {}
        "children": [ {{ "size": [60, 40] }}, {{ "size": [50, 70], "LayoutItem": {{ "smallestWidth": 66 }} }},
          {{ "size": [30, 30], "LayoutItem": {{ "fillsRest": true, "smallestWidth": 20 }} }},
          {{ "size": [20, 20], "LayoutItem": {{ "isLeftOut": true }} }}, {{ "size": [40, 30] }}, {{ "size": [10, 80] }} ] }})",
                                           way, fit));
      Assets::LetTemplatesGo();
      SceneObject* const shelf = Assets::Load<Template>("shelf")->Copy(canvas);
      Step();
      const Rect& all = *shelf->Get<Rect>();
      text += fmt::format("{}{} {}x{}:", way, fit, all.Size().x, all.Size().y);
      for (const SceneObject* const child : shelf->Children()) {
        const Rect& rect = *child->Get<Rect>();
        const Vec2 place = Vec2(child->LocalPosition());
        text += fmt::format(" {:.1f},{:.1f} {:.1f}x{:.1f};", place.x + rect.Low().x - all.Low().x,
                            all.High().y - place.y - rect.High().y, rect.Size().x, rect.Size().y);
      }
      text += "\n";
      shelf->Destroy();
    }
  }
  ExpectGolden("layouts", text, 0.1);
}

// Of boxes of 60 x 30 that are turned and stretched, every ten pixels: # is inside, + near enough for a finger.
TEST_F(LayoutTest, ATouchFindsABoxHoweverItStands) {
  std::string text;
  for (const auto& [turn, scale] :
       {std::pair(0.0f, Vec2(1)), {0, {2, 0.5f}}, {30, {1, 1}}, {60, {0.5f, 2}}, {0, {-1, 1}}}) {
    Rect* box = Box(canvas, {0, 0}, {60, 30});
    box->pivot = {0.2f, 0.6f};
    box->Object().SetLocalScale(Vec3(scale, 1));
    box->Object().SetEuler({0, 0, turn});
    Step();
    text += fmt::format("turned by {}, scaled by {} {}\n", turn, scale.x, scale.y);
    const Rect::Area area = box->SeenArea();
    for (int y = 8; y >= -8; y--) {
      for (int x = -12; x <= 14; x++) {
        const Vec2 place = PlaceOf(box) + Vec2(x, y) * 10.0f + 1.0f;
        text += area.Contains(place) ? '#' : area.Contains(place, 25) ? '+' : '.';
      }
      text += "\n";
    }
  }
  ExpectGolden("touch-areas", text);
}

TEST_F(LayoutTest, ATemplateHearsWhereARectangleIsMissing) {
  WriteAsset("shelf.json", R"({ "Row": {}, "children": [
    { "name": "book", "Image": {} }, { "name": "lamp", "size": [10, 10], "Image": {} } ] })");
  std::string faults;
  for (const std::string& fault : Assets::Check()) faults += fault.substr(Folder().size() + 8) + "\n";
  EXPECT_EQ(faults,
            "shelf.json: shelf.Row: does nothing on an object without a Rect\n"
            "shelf.json: book.Image: does nothing on an object without a Rect\n");
}

}  // namespace
}  // namespace engine
