#include "MakerTest.h"

class SoundsTest : public MakerTest {
 protected:
  SoundsTest() : MakerTest(SOUND_MAKER) {}
  void WriteRecipes(const std::string& recipes) const { Write("art/sounds/all.json", recipes); }
};

TEST_F(SoundsTest, NamesSoundsThatCantBeRight) {
  struct Case {
    const char *recipe, *fault;
  };
  for (const Case& each : {
           Case{R"({ "layers": [{ "tone": 440, "length": 0.2 }] })", ""},
           Case{R"({ "loop": 1, "layers": [{ "tone": 440.3 }, { "noise": 1, "low": 900 }] })", ""},
           Case{R"({ "layers": [] })", "silent"},
           Case{R"({ "loudness": 30, "layers": [{ "tone": 440 }] })", "clipped"},
           Case{R"({ "layers": [{ "tone": 440, "attack": 0.05 }] })", "late"},
           Case{R"({ "layers": [{ "tone": 440, "length": 0.02, "decay": 0 }] })", "cut off"},
           Case{R"({ "loop": 1, "layers": [{ "hit": "elec_tick" }] })", "they end"},
           Case{R"({ "layers": [{ "tone": 440, "lenght": 1 }] })", "'lenght' means nothing"},
       }) {
    WriteRecipes(std::string(R"({ "beep": )") + each.recipe + " }");
    const std::string told = Make();
    if (*each.fault)
      EXPECT_NE(told.find(each.fault), std::string::npos) << each.recipe << ": " << told;
    else
      EXPECT_EQ(told, "") << each.recipe;
  }
}

TEST_F(SoundsTest, MakesOnlyWhatChangedAndRemovesWhatIsGone) {
  const std::string one = R"("one": { "variants": [0, 2], "layers": [{ "tone": 440 }] })";
  WriteRecipes("{ " + one + R"(, "two": { "layers": [{ "tone": 300 }] } })");
  EXPECT_EQ(Make(), "");
  EXPECT_TRUE(std::filesystem::exists(Out() / "two.wav"));
  const auto before = std::filesystem::last_write_time(Out() / "one_2.wav");
  WriteRecipes("{ " + one + R"(, "three": { "layers": [{ "tone": 300 }] } })");
  EXPECT_EQ(Make(), "");
  EXPECT_EQ(std::filesystem::last_write_time(Out() / "one_2.wav"), before);
  EXPECT_TRUE(std::filesystem::exists(Out() / "three.wav"));
  EXPECT_FALSE(std::filesystem::exists(Out() / "two.wav"));
}
