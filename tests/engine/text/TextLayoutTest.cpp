#include <gtest/gtest.h>

#include "engine/text/TextLayout.h"

namespace engine {
namespace {

constexpr Vec2 kWide{2000, 500};

float WidthOf(std::string_view text, TextStyle style = {}) { return TextLayout(text, style, kWide).Size().x; }

TEST(TextLayout, MeasuresEveryLanguageOfTheGame) {
  for (const char* text : {"Play", "Jouer été", "Spielen größer", "Jogar ação", "¿Jugar?", "Mainkan", "开始游戏",
                           "開始遊戲", "ゲーム開始", "게임 시작"}) {
    const float width = WidthOf(text);
    EXPECT_GT(width, 60) << text;
    EXPECT_LT(width, 500) << text;
  }
  EXPECT_EQ(WidthOf(""), 0);
}

TEST(TextLayout, WrapsAndShrinksToItsRoom) {
  TextStyle style;
  const float line = TextLayout("one", style, kWide).Size().y;
  const TextLayout wrapped("one two three four", style, {200, 500});
  EXPECT_GT(wrapped.Size().y, line * 1.9f);
  EXPECT_LE(wrapped.Size().x, 200);
  EXPECT_NEAR(TextLayout("漢字漢字漢字", style, {110, 500}).Size().y, line * 3, 1);

  style.smallest = 20;
  const TextLayout shrunk("one two three four", style, {200, 60});
  EXPECT_LT(shrunk.FontSize(), 48);
  EXPECT_GE(shrunk.FontSize(), 20);
  EXPECT_LE(shrunk.Size().y, 60.5f);
  EXPECT_EQ(TextLayout("one", style, {200, 60}).FontSize(), 48);
}

TEST(TextLayout, BreaksLinesWhereEachLanguageAllows) {
  struct Case {
    const char* text;
    const char* piece;  // as wide as the widest line in a room for three letters
  };
  const Case cases[] = {
      {"你好吗。", "你好"},               // the full stop never begins a line …
      {"你好「你好」", "你好"},           // … and a bracket never ends one
      {"안녕하세요 안녕", "안녕하세요"},  // Korean words stay whole
  };
  for (const Case& each : cases) {
    const float three = WidthOf("你好吗") + 1;
    const TextLayout text(each.text, {}, {three, 1000});
    EXPECT_NEAR(text.Size().x, WidthOf(each.piece), 3) << each.text;
  }
}

TEST(TextLayout, ANameInItsOwnColourStaysWhole) {
  const float room = WidthOf("你好吗你好") + 1;
  EXPECT_NEAR(TextLayout("你好吗你好吗", {}, {room, 1000}).Size().x, WidthOf("你好吗"), 3);
  EXPECT_NEAR(TextLayout("你好<color=red>吗你</color>好吗", {}, {room, 1000}).Size().x, WidthOf("你好吗你"), 3);
}

TEST(TextLayout, AWordThatCanShrinkStaysWhole) {
  const TextStyle style{.smallest = 10};
  const float line = TextLayout("one", {}, kWide).Size().y;
  for (float width = 100; width < 250; width++) {
    EXPECT_LE(TextLayout("Verbessern", style, {width, 500}).Size().y, line) << width;
  }
}

TEST(TextLayout, DividesAWordThatNoLineHasRoomFor) {
  const TextStyle style{.smallest = 48};
  const std::string folder = "/home/maximilian/.local/share/a-maker/a-game";
  const TextLayout text("It lies in:\n" + folder, style, {400, 1000});
  EXPECT_LE(text.Size().x, 400);
  EXPECT_GE(text.Size().y, WidthOf(folder) / 400 * TextLayout("one", {}, kWide).Size().y);
}

TEST(TextLayout, LeavesNoWordAloneOnTheLastLine) {
  const char* const text = "Whirlwinds sweep through the crowd";
  const float wide = WidthOf("Whirlwinds sweep through the") + 5;
  const TextLayout layout(text, {}, {wide, 500});
  EXPECT_NEAR(layout.Size().x, std::max(WidthOf("Whirlwinds sweep"), WidthOf("through the crowd")), 3);
  EXPECT_NEAR(layout.Size().y, 2 * TextLayout("one", {}, kWide).Size().y, 1);
  EXPECT_NEAR(TextLayout("one\nsomething long", {}, kWide).Size().x, WidthOf("something long"), 3);
}

TEST(TextLayout, ShowsABoxForALetterThatNoFontHas) {
  EXPECT_GT(WidthOf("ไทย"), 60);
  EXPECT_EQ(WidthOf("a\u200Bb"), WidthOf("ab"));  // but none for what is never seen
}

TEST(TextLayout, UnderstandsTagsAndDropsBrokenOnes) {
  const float plain = WidthOf("abc");
  for (const char* text : {"a<color=#FF0000>b</color>c", "a<color=\"red\">b</color>c", "<nonsense=1>abc</other>",
                           "<b>abc", "a<link=\"x\">b</link>c"}) {
    EXPECT_NEAR(WidthOf(text), plain, 2) << text;
    EXPECT_EQ(WithoutTags(text), "abc");
  }
  EXPECT_NEAR(WidthOf("<size=96>abc</size>"), plain * 2, 2);
  EXPECT_NEAR(WidthOf("<size=50%>abc</size>"), plain / 2, 2);
  EXPECT_NEAR(WidthOf("<size=96><color=red>a</size>bc"), plain + WidthOf("a"), 2) << "closed with what is open inside";
  EXPECT_EQ(WithoutTags("1 < 2 > 0"), "1 < 2 > 0");

  TextStyle left;
  left.across = Align::Start;
  const TextLayout links("ab<link=\"first\">cd</link><link>ef</link>", left, {2000, 60});
  const float letter = links.Size().x / 6;
  EXPECT_EQ(links.LinkAt({letter * 0.5f, 30}), -1);
  EXPECT_EQ(links.LinkAt({letter * 3, 30}), 0);
  EXPECT_EQ(links.LinkId(0), "first");
  EXPECT_EQ(links.LinkId(links.LinkAt({letter * 5.5f, 30})), "");
}

TEST(TextLayout, ASmallestSizeAboveItsOwnNeverMakesATextLarger) {
  TextStyle style;
  style.size = 30;
  style.smallest = 40;  // of the template that it was made from
  EXPECT_LE(TextLayout("one two three four", style, {200, 30}).FontSize(), 30);
}

}  // namespace
}  // namespace engine
