#include "engine/ui/CanvasGame.h"
#include "engine/ui/Figure.h"

using namespace engine;

namespace {

class FigureTest : public CanvasGame {
 protected:
  FigureTest() {
    WriteAsset("wolf.json", R"({ "children": [ { "name": "mark" }, { "name": "body", "Picture": { "size": 2 } } ] })");
    WriteAsset("owl.json", R"({ "Picture": { "size": 1 } })");
  }
  static int Count(const Figure& figure) {
    Step();
    return figure.Object().ChildCount();
  }
  Figure& figure = *Box(canvas, {0, 0}, {100, 100})->Object().Add<Figure>();
};

TEST_F(FigureTest, ShowsOneAtATimeAsLargeAsItSays) {
  figure.unit = 30;
  figure.Show("wolf");
  figure.Show("owl");
  ASSERT_EQ(Count(figure), 1);
  EXPECT_EQ(figure.Object().Child(0)->LocalScale().x, 30);
  figure.Show({});
  EXPECT_EQ(Count(figure), 0);
}

// Another object may have changed who is shown while it was hidden.
TEST_F(FigureTest, WhoWasShownWhileItWasHiddenStays) {
  SceneObject* hidden = SceneObject::Make("hidden", canvas);
  hidden->SetActive(false);
  SceneObject* object = SceneObject::Make("figure", hidden);
  object->Add<Rect>();
  auto& late = *object->Add<Figure>();
  late.Show("wolf");
  object->FindDescendant("mark")->SetActive(false);
  hidden->SetActive(true);
  EXPECT_EQ(Count(late), 1);
  EXPECT_FALSE(object->FindDescendant("mark")->IsActive());
}

}  // namespace
