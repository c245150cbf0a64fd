#include "DrawnGame.h"
#include "engine/draw/Batch.h"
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
};

TEST_F(TalentWaysTest, LightThatRanIsGoneWithItsFloor) {
  SceneObject& canvas = *SceneObject::Make("canvas");
  canvas.Add<Rect>();
  canvas.Add<Canvas>();
  SceneObject& place = *SceneObject::Make("ways", &canvas);
  place.Add<Rect>()->SetSize({800, 800});
  auto& ways = *place.Add<TalentWays>();
  ways.color = {0.2f, 0.2f, 0.3f, 1};
  ways.litColor = {1, 1, 0, 1};
  const TalentWays::Way way{{0, -300}, {0, 300}};
  ways.Add(way, false);
  const auto dark = Seen();
  ways.Run(way).Complete();
  EXPECT_TRUE(Seen() != dark);
  ways.Clear();
  ways.Add(way, false);
  EXPECT_TRUE(Seen() == dark);
}
