#include "engine/ui/Text.h"
#include "partners/brennet/Browser.h"
#include "ui/CustomLinkHandler.h"
#include "ui/OnCanvas.h"

using namespace engine;

class CustomLinkHandlerTest : public OnCanvas {};

TEST_F(CustomLinkHandlerTest, OpensTheLinkThatIsTapped) {
  static std::string opened;
  opened.clear();
  brennet::Browser::ShowBy([](std::string address) -> Task<> {
    opened += address + " ";
    co_return;
  });
  SceneObject* const object = SceneObject::Make("terms", canvas);
  object->Add<Rect>()->SetSize({800, 100});
  auto* const text = object->Add<Text>();
  object->Add<CustomLinkHandler>();
  text->SetText("Our <link=https://example.com/terms>terms</link> <link=>here</link>");
  Step(2);
  const Vec2 middle = Vec2(object->Position());
  for (float x = -390; x < 390; x += 20) {
    if (text->LinkAt(middle + Vec2(x, 0)) == 0) {
      Tap(middle + Vec2(x, 0));
      break;
    }
  }
  EXPECT_EQ(opened, "https://example.com/terms ");
  Tap(middle - Vec2(380, 0));  // beside all links
  EXPECT_EQ(opened, "https://example.com/terms ");
}
