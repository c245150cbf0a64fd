#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"
#include "engine/content/Template.h"
#include "engine/device/Haptics.h"
#include "engine/ui/Canvas.h"
#include "engine/world/Pointer.h"
#include "player/PlayerTest.h"
#include "ui/CustomButton.h"
#include "ui/NavMenu.h"

using namespace engine;

namespace {

class Menu final : public NavMenu {
 public:
  bool isBlocked = false;
  bool IsInputBlocked() override { return isBlocked; }
};

class CustomButtonTest : public PlayerTest {
 protected:
  CustomButtonTest() {
    SceneObject* canvas = SceneObject::Make("canvas");
    canvas->Add<Rect>();
    canvas->Add<Canvas>();
    button = Assets::Load<Template>("kit/button")->Make<CustomButton>(canvas);
    button->clicked.Add({}, [this] { clicks++; });
    Step(2);
  }
  int ClicksOfATap(const std::function<void()>& between = [] {}) {
    clicks = 0;
    Press(middle);
    between();
    Release(middle);
    Step();
    return clicks;
  }
  const Vec2 middle{540, 960};
  CustomButton* button;
  int clicks = 0;
};

TEST_F(CustomButtonTest, ALookOfItsOwnWhenThereIsNothingToDo) {
  std::vector<ButtonCategory> told;
  CustomButton::OnClickedButton->Add({}, [&told](ButtonCategory each) { told.push_back(each); });
  button->category = ButtonCategory::METACHEST;
  const AssetRef usual = button->Get<Image>()->picture;
  button->Get<Image>()->OwnMaterial().SetSwitch("SHINE_ON", true);
  button->Disable();
  button->Disable();
  EXPECT_EQ(button->Get<Image>()->picture, "ui/button-grey");
  EXPECT_FALSE(button->Get<Image>()->material);  // no light crosses it
  EXPECT_EQ(ClicksOfATap(), 1);  // whoever hears of it tells why
  button->Enable();
  EXPECT_EQ(button->Get<Image>()->picture, usual);
  EXPECT_TRUE(button->Get<Image>()->material);
  EXPECT_EQ(ClicksOfATap(), 1);
  EXPECT_EQ(told, std::vector(2, ButtonCategory::METACHEST));
  button->isInteractable = false;
  EXPECT_EQ(ClicksOfATap(), 0);
}

TEST_F(CustomButtonTest, SwipesOfTheMenuTakeThePressAway) {
  Menu* menu = SceneObject::Make("menu")->Add<Menu>();
  button->blocksHorizontalSwipe = true;
  EXPECT_EQ(ClicksOfATap(), 1);
  EXPECT_TRUE(menu->horizontalSwipeBlocked);
  EXPECT_FALSE(menu->verticalSwipeBlocked);
  EXPECT_EQ(ClicksOfATap([menu] { menu->OnSwipeStarted(0); }), 0);
  StepSeconds(0.5);
  EXPECT_EQ(button->Get<Rect>()->pressed, 0);
  menu->swipeStarted = true;
  EXPECT_EQ(ClicksOfATap(), 0);
  menu->swipeStarted = false;
  EXPECT_EQ(ClicksOfATap([menu] { menu->isBlocked = true; }), 0);  // and doesn't stay down
  StepSeconds(0.5);
  EXPECT_EQ(button->Get<Rect>()->pressed, 0);
  EXPECT_EQ(ClicksOfATap(), 0);
  button->isTutorialButton = true;
  EXPECT_EQ(ClicksOfATap(), 1);
}

TEST_F(CustomButtonTest, KnocksUnlessThePlayerDislikesIt) {
  int knocks = 0;
  Haptics::OnPlay().Add({}, [&knocks](HapticPreset) { knocks++; });
  for (const bool isOff : {true, false}) {
    Saved<SettingsSaveData>().hapticDisabled = isOff;
    knocks = 0;
    ClicksOfATap();
    EXPECT_EQ(knocks, isOff ? 0 : 1);
  }
}

}  // namespace
