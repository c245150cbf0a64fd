#include <gtest/gtest.h>

#include "CanvasGame.h"
#include "engine/ui/Text.h"

namespace engine {
namespace {

class TextTest : public CanvasGame {
 protected:
  Text* text = Box(canvas, {0, 0}, {400, 100})->Object().Add<Text>();
};

TEST_F(TextTest, IsRevealedEvenlyInAnyScript) {
  for (const char* each : {"abcdefghij", "一二三四五六七八九十", "<color=red>ab</color>cdefgh<sprite index=0>j"}) {
    text->SetText(each);
    Reveal(text, 1);
    StepSeconds(0.5);
    EXPECT_NEAR(text->visible, 5, 1) << each;
    StepSeconds(0.6);
    EXPECT_EQ(text->visible, 10) << each;
  }
}

TEST_F(TextTest, KeepsTheSizeThatFitted) {
  text->size = 80;
  text->smallest = 20;
  text->wraps = false;
  text->SetText("a countdown: 10:00:00");
  const float found = text->FontSize();
  EXPECT_LT(found, 60);
  text->HoldSize();
  text->SetText("1");
  EXPECT_EQ(text->FontSize(), found);
}

}  // namespace
}  // namespace engine
