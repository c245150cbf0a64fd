#include "engine/content/SceneLoading.h"
#include "engine/core/SceneObject.h"
#include "menu/shell/MenuToggler.h"
#include "player/PlayerTest.h"

class MenuTogglerTest : public PlayerTest {};

TEST_F(MenuTogglerTest, TakesSceneryAwayAndGivesItBack) {
  engine::LoadSceneNow("scenes/UIScene");
  Step();
  MenuToggler& parts = **MenuToggler::instance;
  ASSERT_FALSE(parts.seaObjects.IsEmpty() || parts.rectMasks.IsEmpty());
  for (const bool isThere : {false, true, false}) {
    parts.ToggleSea();
    for (const auto& each : parts.seaObjects) EXPECT_EQ(each->IsActive(), isThere) << each->Name();
    for (const auto& each : parts.rectMasks) EXPECT_EQ(each->IsEnabled(), !isThere) << "not asked for yet";
    parts.ToggleRectMask2D();
    for (const auto& each : parts.rectMasks) EXPECT_EQ(each->IsEnabled(), isThere);
  }
}
