/*
 * Checks what a Text shows and how it measures itself, on a box of 400 by 100. Its words come from
 * a key and a translator, from SetText() or from a function given to Write(), and the latest call
 * must replace what the others left. The rest is about revealing letter by letter, links under a
 * point, and a font size that may shrink down to smallest unless it is held.
 */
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
  // Ten signs each, however many bytes they take: tags count for nothing and the sprite for one, 2
  // + 6 + 1 + 1. So half of the second shows about five.
  for (const char* each : {"abcdefghij", "一二三四五六七八九十", "<color=red>ab</color>cdefgh<sprite index=0>j"}) {
    text->SetText(each);
    Reveal(text, 1);
    StepSeconds(0.5);
    EXPECT_NEAR(text->visible, 5, 1) << each;
    StepSeconds(0.6);
    EXPECT_EQ(text->visible, 10) << each;
  }
}

TEST_F(TextTest, WhatIsShownFollowsWhoTranslates) {
  text->SetKey("ui_hello");
  EXPECT_EQ(text->Shown(), "ui_hello");  // no translator is set yet
  for (const char* language : {"en ", "de "}) {
    // The key was set once, before the loop; Shown() has to follow a new translator without
    // another SetKey().
    Text::SetTranslator([language](const std::string& key) { return language + key; });
    EXPECT_EQ(text->Shown(), std::string(language) + "ui_hello");
  }
}

TEST_F(TextTest, ANewTextKeepsNothingOfTheLastOne) {
  Text::SetTranslator([](const std::string& key) { return key + " {0}"; });
  text->Show("level", 12);
  EXPECT_EQ(text->Shown(), "level 12");
  text->Show("level", 14);
  EXPECT_EQ(text->Shown(), "level 14");
  text->textCase = TextCaseState::Upper;
  text->Show("level", 15);
  EXPECT_EQ(text->Shown(), "LEVEL 15");
  text->textCase = TextCaseState::None;
  text->SetKey("stage");
  // The {0} stays as it is, since the 15 of the last Show() must not be filled into another key.
  EXPECT_EQ(text->Shown(), "stage {0}");
  text->Write([] { return std::string("3 of 4"); });
  EXPECT_EQ(text->Object().Copy(canvas)->Get<Text>()->Shown(), "3 of 4");  // a copy keeps its text
  text->Show("level", 13);
  EXPECT_EQ(text->Shown(), "level 13");
  text->Write([] { return std::string("4 of 4"); });
  text->SetText("done");
  EXPECT_EQ(text->Shown(), "done");
  text->Write([] { return std::string("1 of 5"); });
  text->SetKey("stage");
  EXPECT_EQ(text->Shown(), "stage {0}");
}

// The layout must not count on letters that shrink.
TEST_F(TextTest, IsAsHighAsItsOwnLettersNeed) {
  text->SetText("several words that need more than one line to be read");
  const float height = text->HeightIn(300);
  text->smallest = 10;
  EXPECT_EQ(text->HeightIn(300), height);
}

TEST_F(TextTest, ALinkIsWhereItIsSeen) {
  // The box begins at x = 340, so 360 is on the link. The blanks behind it reach the middle but
  // don't belong to it, and -1 means no link.
  text->SetText("<link=home>go</link>                 ");
  text->across = Align::Start;
  Step();
  EXPECT_EQ(text->LinkAt({540 - 200 + 20, 960}), 0);
  EXPECT_EQ(text->LinkAt({540, 960}), -1);
  EXPECT_EQ(text->LinkAt({540 + 20, 960 + 50}), -1);
}

TEST_F(TextTest, KeepsTheSizeThatFitted) {
  text->size = 80;
  text->smallest = 20;
  text->wraps = false;
  text->SetText("a countdown: 10:00:00");
  Step();
  const float found = text->FontSize();
  EXPECT_LT(found, 60);
  text->HoldSize();
  for (const char* later : {"1", "a countdown, and more than there is room for"}) {
    text->SetText(later);
    EXPECT_EQ(text->FontSize(), found) << later;
  }
}

TEST_F(TextTest, WhatFollowsARevealedTextIsWhole) {
  text->SetText("Hello!");
  Reveal(text, 0.2f);
  EXPECT_EQ(text->visible, 0) << "it flashes up before it comes letter by letter";
  StepSeconds(0.5);
  text->SetText("Welcome back, hero");
  EXPECT_TRUE(text->visible < 0 || text->visible >= text->CharacterCount()) << text->visible;
}

TEST_F(TextTest, WhatReplacesATextWhileItIsRevealedIsWhole) {
  text->SetText("Hello!");
  Reveal(text, 0.4f);
  StepSeconds(0.2);
  // "Hello!" has 6 letters and this has 18. A reveal that ran on to its old end would leave just 6
  // of them; a negative number or one of at least 18 means whole.
  text->SetText("Welcome back, hero");
  StepSeconds(0.4);
  EXPECT_TRUE(text->visible < 0 || text->visible >= text->CharacterCount()) << text->visible;
}

TEST_F(TextTest, HoldsTheRightSizeFromItsStart) {
  struct Countdown : Component {
    void Start() override { Get<Text>()->HoldSize(); }
  };
  Rect* rect = SceneObject::Make("wide", canvas)->Add<Rect>();
  // The width comes from the canvas through the anchors. Held before that width is known, the size
  // would be one that fits a narrower box; 40 is the size without shrinking.
  rect->SetAnchors({0, 0.5f}, {1, 0.5f});
  Text* wide = rect->Object().Add<Text>();
  wide->smallest = 10;
  wide->wraps = false;
  wide->SetText("Ends in 10:00:00");
  rect->Object().Add<Countdown>();
  Step(2);
  EXPECT_EQ(wide->FontSize(), 40);
}

TEST_F(TextTest, TellsTheSizeThatAnotherTextWouldHaveByItself) {
  const Vec2 size = text->SizeOf("Nobody makes this one smaller");
  text->smallest = 10;
  text->wraps = true;
  EXPECT_EQ(text->SizeOf("Nobody makes this one smaller"), size);
  // Wider than the box of 400, so shrinking or wrapping would have changed the second result.
  EXPECT_GT(size.x, 400);
}

}  // namespace
}  // namespace engine
