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

// Its instruments are rendered at the same time and may finish in any order.
TEST_F(SoundsTest, MusicGoesOnThroughItsChordsAndComesOutTheSame) {
  Write("art/instruments.json", R"({ "marimba": 12 })");
  Write("art/music/song.json", R"({ "chords": "C F", "pieces": { "song": { "loop": true, "bars": 4, "tracks": [
    { "instrument": "marimba", "from": "C4", "figures": ["1234"] }, { "instrument": "drums", "from": "C2", "figures": ["x.x."] },
    { "instrument": "marimba", "gain": -7, "notes": "C5:8 | A5:8 | E5:8 | F5:8" } ] } } })");
  const auto make = [this] {
    EXPECT_EQ(Make(), "");
    std::ifstream file(Out() / "song.wav", std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    std::filesystem::remove(Out() / "song.wav");
    return bytes;
  };
  const std::string first = make();
  EXPECT_EQ(first.size(), 44 + 4 * 2 * 48000 * 4u);
  EXPECT_TRUE(make() == first);
}
