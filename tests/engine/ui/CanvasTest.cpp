#include <gtest/gtest.h>

#include "CanvasGame.h"
#include "engine/core/Log.h"
#include "engine/ui/Button.h"
#include "engine/ui/Group.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "engine/world/Screen.h"

namespace engine {
namespace {

class CanvasTest : public CanvasGame {};

TEST_F(CanvasTest, OneThatCantBeLaidOutEndsNeitherTheFrameNorTheOthers) {
  Log::Capture log;
  SceneObject::Make("bare")->Add<Canvas>();  // a canvas without a rectangle
  const Rect* box = Box(MakeCanvas(1), {0, 0}, {10, 10});
  Step();
  EXPECT_EQ(PlaceOf(box), Vec2(540, 960));
  EXPECT_TRUE(log.Contains("the canvas 'bare' needs a rectangle"));
}

TEST_F(CanvasTest, FitsItsRectanglesOnTheScreen) {
  Rect* corner = Box(canvas, {-10, -20}, {100, 50});
  corner->SetAnchors({1, 1}, {1, 1});
  corner->pivot = {1, 1};
  Rect* stretched = Box(canvas, {0, 0}, {-40, 60});
  stretched->SetAnchors({0, 0.5f}, {1, 0.5f});
  Rect* inner = Box(&stretched->Object(), {0, 0}, {10, 10});
  inner->SetAnchors({1, 0.5f}, {1, 0.5f});
  Step();
  EXPECT_EQ(Vec2(corner->Object().Position()), Vec2(1070, 1900));
  EXPECT_EQ(stretched->Size(), Vec2(1040, 60));
  EXPECT_EQ(Vec2(inner->Object().Position()), Vec2(1060, 960));

  // Writing the object's place moves the rectangle, and it stays there when the window changes.
  corner->Object().SetPosition({970, 1900, 0});
  EXPECT_EQ(corner->AnchoredPosition(), Vec2(-110, -20));
  Screen::SetWindowSize(540, 1200);
  int changes = 0;
  stretched->onSizeChanged.Add({}, [&changes] { changes++; });
  canvas->Get<Canvas>()->match = 1;
  Step();
  Step();
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(canvas->Get<Canvas>()->Scale(), 1.25f);
  EXPECT_EQ(Vec2(corner->Object().Position()), Vec2(1080 - 110 * 1.25f, 2400 - 20 * 1.25f));
  corner->SetAnchors({0, 0}, {0, 0});  // the new anchors count at once
  EXPECT_EQ(Vec2(corner->Object().Position()), Vec2(-110, -20) * 1.25f);

  Rect* onAnother = Box(MakeCanvas(1), {0, 0}, {10, 10});
  onAnother->onSizeChanged.Add({}, [&changes] { changes++; });
  Step();
  onAnother->SetWidth(20);
  Step();
  EXPECT_EQ(std::exchange(changes, 1), 2);

  SceneObject* byItsCorner = MakeCanvas(2);  // another canvas that fills the screen
  byItsCorner->Get<Rect>()->pivot = {0, 1};
  Rect* lower = Box(byItsCorner, {0, 0}, {10, 10});
  lower->SetAnchors({0, 0}, {0, 0});
  Step();
  EXPECT_EQ(Vec2(lower->Object().Position()), Vec2(0));

  Rect* fresh = Box(canvas, {0, 0}, {-40, 60});
  fresh->SetAnchors({0, 0.5f}, {1, 0.5f});
  fresh->onSizeChanged.Add({}, [&changes] { changes++; });
  Step();
  EXPECT_EQ(changes, 1);  // the first size is no change
}

TEST_F(CanvasTest, OnlyTheTopmostTargetGetsATouch) {
  std::string clicked;
  const auto button = [&](SceneObject* parent, const char* name) {
    Rect* rect = Box(parent, {0, 0}, {200, 200});
    rect->Object().Add<Button>()->clicked.Add(rect, [&clicked, name] { clicked += name; });
    return rect;
  };
  Rect* below = button(canvas, "below ");
  Rect* above = button(canvas, "above ");
  Step();
  const Vec2 middle(540, 960);
  Tap(middle);
  above->Object().SetSiblingIndex(0);
  Tap(middle);
  EXPECT_EQ(clicked, "above below ");

  clicked.clear();
  Rect* cover = Box(MakeCanvas(5), {0, 0}, {400, 400});
  cover->Get<Image>()->color.a = 0;  // invisible, but still there to be touched
  Step();
  Tap(middle);
  EXPECT_EQ(clicked, "");
  cover->Get<Image>()->catchesTouches = false;
  Tap(middle);
  EXPECT_EQ(clicked, "below ");
  below->Object().Add<Group>()->isInteractable = false;
  Tap(middle);
  EXPECT_EQ(clicked, "below ");
  below->Get<Group>()->catchesTouches = false;
  StepSeconds(0.5);  // a thumb that taps on would mean what has gone
  Tap(middle);
  EXPECT_EQ(clicked, "below above ");
  below->Get<Group>()->SetEnabled(false);  // a disabled group forbids nothing
  Tap(middle);
  EXPECT_EQ(clicked, "below above below ");

  clicked.clear();  // things in the world don't count as screens
  cover->Get<Image>()->catchesTouches = true;
  SceneObject* world = cover->Object().Parent();
  world->Get<Canvas>()->space = CanvasSpace::World;
  Step();
  world->SetPosition(Vec3(middle, 0));
  Step();
  Tap(middle);
  EXPECT_EQ(clicked, "below ");
}

TEST_F(CanvasTest, AFingerMaySlipButNotLeave) {
  int clicks = 0;
  Rect* rect = Box(canvas, {0, 0}, {200, 100});
  Box(&rect->Object(), {0, 0}, {20, 20});  // an icon on the button, which the finger meets first
  rect->Object().Add<Button>()->clicked.Add(rect, [&clicks] { clicks++; });
  Step();
  struct Case {
    Vec2 release;
    int clicks;
  };
  for (const Case& each : {Case{{630, 960}, 1}, {{655, 960}, 1}, {{700, 960}, 0}}) {
    clicks = 0;
    Press({540, 960});
    Press({10, 10}, 3);  // a second finger elsewhere
    for (int i = 0; i < 20; i++) Step();
    EXPECT_NEAR(rect->pressed, 0.1f, 1e-3);
    Move(each.release);
    Release(each.release);
    Release({10, 10}, 3);
    EXPECT_EQ(clicks, each.clicks) << each.release.x;
    for (int i = 0; i < 20; i++) Step();
    EXPECT_NEAR(rect->pressed, 0, 1e-3) << each.release.x;
  }
}

TEST_F(CanvasTest, ScrollsInsteadOfClickingAndComesToRest) {
  Rect* view = Box(canvas, {0, 0}, {400, 400});
  view->Object().Add<Mask>();
  Rect* content = Box(&view->Object(), {0, 0}, {400, 1000});
  content->SetAnchors({0.5f, 1}, {0.5f, 1});
  content->pivot = {0.5f, 1};
  auto* scroll = view->Object().Add<ScrollView>();
  scroll->content = content;
  int clicks = 0;
  Rect* item = Box(&content->Object(), {0, 300}, {400, 100});
  item->Object().Add<Button>()->clicked.Add(item, [&clicks] { clicks++; });
  Step();
  EXPECT_EQ(scroll->NormalizedPosition().y, 1);

  Press({540, 960});
  for (int y = 980; y <= 1160; y += 20) Move({540, static_cast<float>(y)});
  Release({540, 1160});
  EXPECT_EQ(clicks, 0);
  const float offset = content->AnchoredPosition().y;
  EXPECT_GT(offset, 150);
  for (int i = 0; i < 150; i++) Step();
  EXPECT_GT(content->AnchoredPosition().y, offset);  // the content went on after the release
  EXPECT_LE(content->AnchoredPosition().y, 600);

  scroll->SetNormalizedPosition({0, 0});
  EXPECT_EQ(content->AnchoredPosition().y, 600);
  content->SetAnchoredPosition({0, 0});
  Step();
  EXPECT_EQ(scroll->NormalizedPosition().y, 1);
  content->SetAnchoredPosition({0, 250});
  for (const bool isCut : {true, false}) {  // the item is above the view now
    view->Get<Mask>()->SetEnabled(isCut);
    Tap({540, 1210});
    EXPECT_EQ(clicks, isCut ? 0 : 1);
  }
}

TEST_F(CanvasTest, ArrangesChildren) {
  Rect* column = Box(canvas, {0, 0}, {300, 600});
  auto* layout = column->Object().Add<Column>();
  layout->spacing = 10;
  layout->margins.top = 20;
  layout->across = Align::Middle;
  Rect* first = Box(&column->Object(), {0, 0}, {100, 50});
  Rect* hidden = Box(&column->Object(), {0, 0}, {100, 50});
  hidden->Object().SetActive(false);
  Rect* row = Box(&column->Object(), {0, 0}, {0, 40});
  row->Object().Add<Row>()->spacing = 5;
  auto* fit = row->Object().Add<FitToContent>();
  fit->width = true;
  fit->height = false;
  for (int i = 0; i < 3; i++) Box(&row->Object(), {0, 0}, {30, 30});
  Step();
  const float top = 960 + 300;
  EXPECT_EQ(Vec2(first->Object().Position()), Vec2(540, top - 45));
  EXPECT_EQ(row->Size(), Vec2(100, 40));
  EXPECT_EQ(Vec2(row->Object().Position()), Vec2(540, top - 20 - 50 - 10 - 20));
  EXPECT_EQ(row->Object().Child(2)->Position().x, 540 + 35);
  column->Object().Add<FitToContent>();
  Step();
  EXPECT_EQ(column->Size().y, 20 + 50 + 10 + 40);

  Rect* grid = Box(canvas, {0, 0}, {230, 500});
  grid->Object().Add<Grid>()->spacing = {10, 10};
  for (int i = 0; i < 3; i++) Box(&grid->Object(), {0, 0}, {1, 1});
  Step();
  EXPECT_EQ(Vec2(grid->Object().Child(2)->LocalPosition()), Vec2(-65, 250 - 110 - 50));
}

// A canvas in the world moves like any other object, wherever it was on the screen.
TEST_F(CanvasTest, OneThatBecomesAPartOfTheWorldIsMovedByNobody) {
  Step();
  const Vec3 screen = canvas->Position();
  canvas->Get<Canvas>()->space = CanvasSpace::World;
  Step();
  canvas->SetPosition({5, 6, 7});
  Step();
  EXPECT_EQ(canvas->Position(), Vec3(5, 6, 7));
  canvas->SetPosition(screen);
  Step();
  EXPECT_EQ(canvas->Position(), screen);
}

}  // namespace
}  // namespace engine
