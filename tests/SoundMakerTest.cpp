#include <stdlib.h>

#include <array>
#include <cstdio>
#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;

namespace {

class SoundMaker : public testing::Test {
 protected:
  SoundMaker() {
    char name[] = "/tmp/soundsXXXXXX";
    folder = mkdtemp(name);
    fs::create_directories(folder / "tools");
    fs::create_directories(folder / "art/sounds");
    std::ofstream(folder / "tools/sounds.cpp") << "the maker";
  }
  ~SoundMaker() override { fs::remove_all(folder); }

  void Write(const std::string& recipes) const { std::ofstream(folder / "art/sounds/all.json") << recipes; }
  // What it complains about; its exit code says the same.
  std::string Make() const {
    const std::string command = std::string(SOUND_MAKER) + " " + folder.string() + " " + Out().string() + " 2>&1";
    FILE* const output = popen(command.c_str(), "r");
    std::string text;
    for (std::array<char, 256> part; fgets(part.data(), part.size(), output);) text += part.data();
    EXPECT_EQ(pclose(output) != 0, !text.empty()) << text;
    return text;
  }
  fs::path Out() const { return folder / "out"; }

  fs::path folder;
};

}  // namespace

TEST_F(SoundMaker, NamesSoundsThatCantBeRight) {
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
    Write(std::string(R"({ "beep": )") + each.recipe + " }");
    const std::string told = Make();
    if (*each.fault)
      EXPECT_NE(told.find(each.fault), std::string::npos) << each.recipe << ": " << told;
    else
      EXPECT_EQ(told, "") << each.recipe;
  }
}

TEST_F(SoundMaker, MakesOnlyWhatChangedAndRemovesWhatIsGone) {
  const std::string one = R"("one": { "variants": [0, 2], "layers": [{ "tone": 440 }] })";
  Write("{ " + one + R"(, "two": { "layers": [{ "tone": 300 }] } })");
  EXPECT_EQ(Make(), "");
  EXPECT_TRUE(fs::exists(Out() / "two.wav"));
  const auto before = fs::last_write_time(Out() / "one_2.wav");
  Write("{ " + one + R"(, "three": { "layers": [{ "tone": 300 }] } })");
  EXPECT_EQ(Make(), "");
  EXPECT_EQ(fs::last_write_time(Out() / "one_2.wav"), before);
  EXPECT_TRUE(fs::exists(Out() / "three.wav"));
  EXPECT_FALSE(fs::exists(Out() / "two.wav"));
}
