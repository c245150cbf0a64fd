#include "DrawnGame.h"
#include "Golden.h"
#include "engine/draw/Batch.h"
#include "engine/draw/DrawnQuads.h"
#include "engine/ui/Canvas.h"
#include "menu/talents/TalentWays.h"

using namespace engine;

class TalentWaysTest : public DrawnGame {
 protected:
  static std::vector<uint32_t> Seen() {
    Step();
    int width, height;
    return Batch::ReadPixels(width, height);
  }
  static TalentWays& MakeWays() {
    SceneObject& canvas = *SceneObject::Make("canvas");
    canvas.Add<Rect>();
    canvas.Add<Canvas>();
    SceneObject& place = *SceneObject::Make("ways", &canvas);
    place.Add<Rect>()->SetSize({800, 800});
    auto& ways = *place.Add<TalentWays>();
    ways.color = {0.2f, 0.2f, 0.3f, 1};
    ways.litColor = {1, 1, 0, 1};
    return ways;
  }
};

TEST_F(TalentWaysTest, LightThatRanIsGoneWithItsFloor) {
  TalentWays& ways = MakeWays();
  const TalentWays::Way way{{0, -300}, {0, 300}};
  ways.Add(way, false);
  const auto dark = Seen();
  ways.Run(way).Complete();
  EXPECT_TRUE(Seen() != dark);
  ways.Clear();
  ways.Add(way, false);
  EXPECT_TRUE(Seen() == dark);
}

// golden/drawn/talent-ways.txt has each part of them.
TEST_F(TalentWaysTest, LightRunsAroundTheirCornersBehindAGlow) {
  TalentWays& ways = MakeWays();
  const TalentWays::Way bent{{-200, -300}, {-200, 0}, {200, 0}, {200, 300}};
  ways.Add(bent, false);
  ways.Add({{300, -300}, {300, 300}}, true);
  Step();
  std::string told = "at rest\n" + DrawnQuads::OfFrame();
  ways.Run(bent);
  for (int i = 1; i <= 4; i++) {
    StepSeconds(0.2);
    told += fmt::format("after {} tenths of a second\n", 2 * i) + DrawnQuads::OfFrame();
  }
  ExpectGolden("drawn/talent-ways", told, 0.11);
}
