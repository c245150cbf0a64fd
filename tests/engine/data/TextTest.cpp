/*
 * Checks the text helpers and the Json class against fixed results: case, counting and cutting by
 * character, mending of broken UTF-8, splitting, and values read from JSON. Tests share no state.
 * Where many inputs follow one rule, a loop runs over them, in places naming the input that
 * failed.
 */
#include <gtest/gtest.h>

#include "engine/data/Json.h"
#include "engine/data/Record.h"
#include "engine/data/Text.h"

namespace engine {
namespace {

TEST(Text, CountsInCharactersOfAnyAlphabet) {
  // Tags in angle brackets keep their case in both directions. Upper case may also lengthen a
  // text: Größe has five characters, GRÖSSE six.
  EXPECT_EQ(InCase("Zoë <color=Gold>ạÿ</Color> 1 漢", true), "ZOË <color=Gold>ẠŸ</Color> 1 漢");
  EXPECT_EQ(InCase("Größe", true), "GRÖSSE");
  EXPECT_EQ(InCase("ZOË <color=Gold>ẠŸ</Color> 1 漢", false), "zoë <color=Gold>ạÿ</Color> 1 漢");
  // These are 1 + 1 + 2 + 3 + 4 = 11 bytes of UTF-8 but five characters. A cut never splits one,
  // and a limit beyond the end, such as 9, gives the whole text.
  EXPECT_EQ(CountCharacters("Zoë漢😀"), 5);
  const std::pair<int, const char*> cuts[] = {{0, ""}, {2, "Zo"}, {3, "Zoë"}, {4, "Zoë漢"}, {9, "Zoë漢😀"}};
  for (const auto& [most, text] : cuts) EXPECT_EQ(CutCharacters("Zoë漢😀", most), text);
  // Valid sequences pass unchanged, up to the last one, U+10FFFF. Cut-off, overlong, surrogate and
  // too high ones each become a single U+FFFD, not one for each byte. The byte that breaks a
  // sequence off is kept, as the bracket after E6 BC.
  const std::pair<const char*, const char*> broken[] = {{"ë漢😀", "ë漢😀"},
                                                        {"a\xC3", "a\uFFFD"},
                                                        {"\xE6\xBC(", "\uFFFD("},
                                                        {"\xC0\x80x", "\uFFFDx"},
                                                        {"\xED\xA0\x80", "\uFFFD"},
                                                        {"\xE0\xA0\x80", "\u0800"},
                                                        {"\xE0\x9F\xBF", "\uFFFD"},
                                                        {"\xF0\x90\x80\x80", "\U00010000"},
                                                        {"\xF0\x8F\xBF\xBF", "\uFFFD"},
                                                        {"\xF4\x8F\xBF\xBF", "\U0010FFFF"},
                                                        {"\xF4\x90\x80\x80", "\uFFFD"}};
  for (const auto& [text, mended] : broken) EXPECT_EQ(MendCharacters(text), mended);
}

TEST(Text, IsTakenApartAndPutTogether) {
  // The replacement contains the searched text, so the search must go on behind what it put in, or
  // it would never end.
  EXPECT_EQ(ReplaceAll("{a} and {a}{b}", "{a}", "{a}x"), "{a}x and {a}x{b}");
  EXPECT_EQ(ReplaceAll("abc", "", "x"), "abc");
  EXPECT_EQ(Trim(" \t a b\n"), "a b");
  // Three commas make four pieces, empty ones included, so even an empty text has one piece.
  EXPECT_EQ(Split("a,,b,", ','), (std::vector<std::string_view>{"a", "", "b", ""}));
  EXPECT_EQ(Split("", ','), std::vector<std::string_view>{""});
  // Only A to Z change here, unlike with InCase: É stays.
  EXPECT_EQ(ToLower("AbcÉZ"), "abcÉz");
  EXPECT_TRUE(EqualsIgnoringCase("aZ", "Az"));
  EXPECT_FALSE(EqualsIgnoringCase("a", "ab"));
}

TEST(Text, HasALineForEachValueWhereSomebodyReadsIt) {
  Json json;
  json.Set("a", Json::Parse("[1, {\"b\": 2}]"));
  json.Set("none", Json::List());
  json.Set("a", Json::Parse("[true, {\"b\": null}]"));  // a replaced member keeps its place
  EXPECT_EQ(json.ToText(true), "{\n  \"a\": [\n    true,\n    {\n      \"b\": null\n    }\n  ],\n  \"none\": []\n}");
}

TEST(Text, EveryValueIsReadFromIt) {
  const std::string all = "a\x01\x1F\"\\\n\tü";
  EXPECT_EQ(Json(all).ToText(), R"("a\u0001\u001f\"\\\n\u0009ü")");
  EXPECT_EQ(Json::Parse(Json(all).ToText()).AsText(), all);
  EXPECT_EQ(Json(3.0).AsWhole(), 3);
  // A fraction or a number outside the range throws instead of being rounded or cut.
  for (const double none : {3.5, 1e30, -1e30}) EXPECT_THROW(Json(none).AsWhole(), JsonError) << none;
  // The caller gives the starting value, so the loops below begin with the opposite of what they
  // expect; a reader that did nothing would fail.
  const auto read = []<class T>(T value, const char* text) {
    ReadJson(Json::Parse(text), value);
    return value;
  };
  for (const char* yes : {"true", "1", R"("TRUE")"}) EXPECT_TRUE(read(false, yes)) << yes;
  for (const char* no : {"false", "0", R"("False")"}) EXPECT_FALSE(read(true, no)) << no;
  const Quat turn(0.5f, 0.1f, -0.7f, 0.5f);
  Json json;
  WriteJson(turn, json);
  EXPECT_EQ(read(Quat(1, 0, 0, 0), json.ToText().c_str()), turn);
  EXPECT_EQ(read(Color(), R"("#ff8000")"), (Color{1, 128 / 255.0f, 0, 1}));
  // Hex 33 is 51, and 51 / 255 is 0.2. Without a fourth part alpha becomes 1, even where the value
  // started with 0, as in the next case.
  EXPECT_EQ(read(Color(), R"("#00ff0033")"), (Color{0, 1, 0, 0.2f}));
  EXPECT_EQ(read(Color{0, 0, 0, 0}, "[1, 0.5, 0]"), (Color{1, 0.5f, 0, 1}));
  for (const char* none : {R"("ff8000")", R"("#ff80")", R"("#gg8000")", R"("")", "[1, 2]"}) {
    EXPECT_THROW(read(Color(), none), JsonError) << none;
  }
}

}  // namespace
}  // namespace engine
