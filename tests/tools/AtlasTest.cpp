#include "MakerTest.h"

class AtlasTest : public MakerTest {
 protected:
  AtlasTest() : MakerTest(ATLAS) {
    Write("art/ui/dot.svg", "<svg xmlns='http://www.w3.org/2000/svg' width='8' height='8'><circle r='4'/></svg>");
    for (const char* package : {"fluent-emoji", "game-icons"}) {
      Write(std::string("art/node_modules/@iconify-json/") + package + "/icons.json", "{}");
    }
    Write("assets/a.json", R"({ "picture": "ui/dot" })");
  }
};

TEST_F(AtlasTest, AFullDiskLeavesNoBrokenPictureThatCountsAsMade) {
  EXPECT_NE(Make("trap '' XFSZ; ulimit -f 1000; ").find("can't be written"), std::string::npos);
  EXPECT_EQ(Make(), "");
  EXPECT_EQ(std::filesystem::file_size(Out() / "page0"), 2048u * 2048 * 4);
}

TEST_F(AtlasTest, NamesWhereAPictureIsMissing) {
  Write("assets/b.json", "{\n\"picture\": \"emoji/unicorn\" }");
  EXPECT_NE(Make().find("assets/b.json: line 2: there is no picture 'emoji/unicorn'"), std::string::npos);
}
