#include "TestGame.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Rect.h"
#include "menu/shell/MainMenuButton.h"

using namespace engine;

namespace {

class MainMenuButtonTest : public TestGame {
 protected:
  SceneObject* Make(const char* name, std::optional<int> place) {
    SceneObject* object = SceneObject::Make(name, side);
    object->SetActive(false);
    object->Add<Rect>();
    auto* button = object->Add<MainMenuButton>();
    button->hasSiblingIndex = place.has_value();
    button->siblingIndex = place.value_or(0);
    return object;
  }
  std::string Shown() const {
    std::string names;
    for (const SceneObject* each : side->Children()) {
      if (each->IsActive()) names += each->Name();
    }
    return names;
  }
  SceneObject* side = SceneObject::Make("side");
};

TEST_F(MainMenuButtonTest, KeepTheirOrderWhicheverAreShown) {
  SceneObject *last = Make("z", -1), *second = Make("b", 1), *first = Make("a", 0);
  for (SceneObject* each : {last, first, second}) each->SetActive(true);
  EXPECT_EQ(Shown(), "abz");
  first->SetActive(false);
  EXPECT_EQ(Shown(), "bz");
  first->SetActive(true);
  Make("new", {})->SetActive(true);
  EXPECT_EQ(Shown(), "abnewz");
}

TEST_F(MainMenuButtonTest, IsAsLargeAsItsPicture) {
  auto* button = Make("offer", {})->Get<MainMenuButton>();
  const auto add = [](SceneObject* object) {
    object->Add<Rect>();
    return object->Add<Image>();
  };
  button->iconImage = add(SceneObject::Make("icon", &button->Object()));
  for (const char* picture : {"ui/castle", "ui/star"}) {
    button->UpdateSprite(picture);
    const Vec2 size = button->Get<Rect>()->Size();
    Image& alone = *add(SceneObject::Make("alone"));
    alone.SetPicture(picture);
    alone.TakePictureSize();
    EXPECT_GT(size.x, 10);
    EXPECT_EQ(size, alone.GetRect().Size()) << picture;
  }
}

}  // namespace
