#include "TestGame.h"
#include "base/texts/TextCheck.h"

class TextCheckTest : public TestGame {};

TEST_F(TextCheckTest, TellsWhatTranslationsGetWrongAndLack) {
  const auto write = [this](const char* language, const std::string& texts) {
    WriteAsset(std::string("texts/") + language + ".json", R"({"kind": "Translations", "texts": {)" + texts + "}}");
  };
  write(
      "enUS",
      R"("a": "{0} of {1}", "b": "<sprite name=emoji/coin> {0}", "c": "Hello", "e": "<b>Now</b>", "f": "{0} left", "g": "Ah", "notice_g": "Ah")");
  write(
      "deDE",
      R"("a": "Von {1} sind es {0}", "b": "{0}", "d": "Hallo", "e": "Jetzt", "f": "Rest", "g": "Ä🧙", "notice_g": "Ä🧙")");
  const std::vector<std::string> faults = CheckTexts();
  ASSERT_EQ(faults.size(), 4u);
  EXPECT_TRUE(faults[0].starts_with("texts/deDE: b:")) << faults[0];
  EXPECT_TRUE(faults[1].starts_with("texts/deDE: e:")) << faults[1];
  EXPECT_TRUE(faults[2].starts_with("texts/deDE: f:")) << faults[2];
  EXPECT_EQ(faults[3], "texts/deDE: g: no font has '🧙'");
  EXPECT_EQ(TellMissingTexts(), (std::vector<std::string>{"texts/deDE lacks c", "texts/deDE can do without d"}));
}
