/*
 * Checks that the filler of a bar goes step by step to its goal and stays between 0 and 1.
 */
#include "TestGame.h"
#include "engine/content/Template.h"
#include "ui/ProgressBar.h"

using namespace engine;

class ProgressBarTest : public TestGame {};

TEST_F(ProgressBarTest, MovesByOneStepAFrameToItsPartOfTheBar) {
  WriteAsset(
      "bar.json",
      R"({ "ProgressBar": {}, "children": [ { "name": "filler", "Rect": {}, "Image": { "kind": "Filled" } }, { "name": "front", "size": [9, 9] } ] })");
  auto* bar = Assets::Load<Template>("bar")->Make<orvell::ProgressBar>();
  const auto amount = [bar] { return bar->filler->FillAmount(); };
  EXPECT_EQ(amount(), 0);
  // Half of the way from 0.4 to 0.7 is 0.55; the first frame brings 0.02 of it.
  bar->UpdateProgress(0.5f, 0.4f, 0.7f);
  Step(1, 0.1);
  EXPECT_FLOAT_EQ(amount(), 0.02f);
  Step(60);
  EXPECT_FLOAT_EQ(amount(), 0.55f);
  EXPECT_LT(glm::distance(bar->front->anchorLow, Vec2(0.55f, 0.5f)), 1e-5f);
  EXPECT_EQ(bar->front->anchorHigh, bar->front->anchorLow);
  // The quotient is NaN, which has to count as empty.
  bar->UpdateProgress(0.0f / 0, 0, 0.54f);  // 0 of 0
  Step(100);
  EXPECT_EQ(amount(), 0);
  bar->UpdateProgress(2, 0, 1);
  Step(100);
  EXPECT_EQ(amount(), 1);
  bar->Reset();
  Step();
  EXPECT_EQ(amount(), 0);
}
