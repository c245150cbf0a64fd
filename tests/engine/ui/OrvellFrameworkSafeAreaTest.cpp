/*
 * Checks that a panel's anchors follow the safe area of the screen as fractions of the window,
 * separately for each axis, and that an object without a rectangle is reported and removed. A new
 * safe area reaches the anchors with the next Step.
 */
#include "TestGame.h"
#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/OrvellFrameworkSafeArea.h"

namespace engine {
namespace {

class OrvellFrameworkSafeAreaTest : public TestGame {};

TEST_F(OrvellFrameworkSafeAreaTest, FollowsTheScreen) {
  Screen::SetWindowSize(1080, 2340);
  Rect* panel = SceneObject::Make("panel")->Add<Rect>();
  panel->Object().Add<OrvellFrameworkSafeArea>();
  EXPECT_EQ(panel->anchorHigh, Vec2(1, 1));
  Screen::SetSafeArea({{0, 80}, {1080, 2180}});
  Step();
  // 80 / 2340 is 0.0342 and (80 + 2180) / 2340 is 0.9658: the area is given as a corner and a
  // size.
  EXPECT_NEAR(panel->anchorLow.y, 0.0342f, 1e-4);
  EXPECT_NEAR(panel->anchorHigh.y, 0.9658f, 1e-4);
  panel->Get<OrvellFrameworkSafeArea>()->ConformY = false;
  Screen::SetSafeArea({{40, 80}, {1000, 2180}});
  Step();
  // An axis that no longer conforms goes back to the full span from 0 to 1, and doesn't keep its
  // last inset.
  EXPECT_EQ(panel->anchorHigh.y, 1);
  EXPECT_NEAR(panel->anchorLow.x, 0.037f, 1e-3);
  panel->Get<OrvellFrameworkSafeArea>()->ConformX = false;
  Screen::SetSafeArea({{30, 80}, {1000, 2180}});
  Step();
  EXPECT_EQ(panel->anchorLow, Vec2(0));
  EXPECT_EQ(panel->anchorHigh, Vec2(1));
}

TEST_F(OrvellFrameworkSafeAreaTest, NeedsARectangle) {
  const Log::Capture log;
  const Ref<SceneObject> bare = SceneObject::Make("bare");
  bare->Add<OrvellFrameworkSafeArea>();
  Step();
  EXPECT_TRUE(log.Contains("Cannot apply safe area - no RectTransform found on bare"));
  // The Ref is empty because the whole object is gone, not just the component.
  EXPECT_FALSE(bare);
}

}  // namespace
}  // namespace engine
